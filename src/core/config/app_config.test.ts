import { expect, test } from 'vitest'
import { readAppConfig } from './app_config'

test.each([
  ['', 'https://tavo.test', 'https://tavo.test'],
  ['https://api.tavo.test/', 'https://tavo.test', 'https://api.tavo.test'],
  ['', 'http://127.0.0.1:8080', 'http://127.0.0.1:8080'],
  ['http://localhost:8081', 'https://tavo.test', 'http://localhost:8081'],
])('a build for "%s", opened from %s, asks %s', (VITE_API_BASE, origin, apiBase) =>
  expect(readAppConfig({ VITE_API_BASE }, origin)).toEqual({ apiBase }),
)

test.each(['http://tavo.test', 'http://192.168.0.7:8080', 'http://localhost.tavo.test', 'ws://localhost'])(
  'no token travels to %s',
  VITE_API_BASE => expect(() => readAppConfig({ VITE_API_BASE }, 'https://tavo.test')).toThrow('https only'),
)
