/*
 * Holds the route table against the location makers the features export: paths must be unique, and
 * each must lead to the page or tab that declares it.
 */
import { expect, test } from 'vitest'
import type { LocationMaker } from '@/platform/navigation/location'
import { findPages } from '@/platform/navigation/matching'
import { routes } from './routes'

const features = import.meta.glob<Record<string, LocationMaker>>('/src/features/*/*_locations.ts', {
  eager: true,
})

test('every location of a feature leads to a page of its own', () => {
  const paths = Object.values(features).flatMap(locations => Object.values(locations).map(({ path }) => path))
  expect(paths.length).toBeGreaterThan(0)
  expect(new Set(paths).size).toBe(paths.length)
  for (const path of paths) {
    // Parameters become plain segments, so '/a/:id' is looked up as '/a/a-id'.
    const page = findPages(routes, path.replaceAll(':', 'a-'))?.at(-1)
    expect(page?.tab === undefined ? page?.route.path : page.route.tabs![page.tab]!.path).toBe(path)
  }
})
