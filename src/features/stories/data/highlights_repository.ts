/*
 * Reads and changes the highlights of a profile through two API clients. Reading goes through the
 * general client, and the changes go through the client of the own account. Nothing is kept here:
 * whoever changes a highlight has to see to it that lists are read again.
 */
import type { ApiClient } from '@/core/network/api_client'
import { unlessMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { apiClientProvider, ownApiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { type Highlight, readHighlight } from '../domain/highlight'

export class HighlightsRepository {
  constructor(
    private readonly api: ApiClient,
    private readonly own: ApiClient,
  ) {}

  of(ownerId: string): Promise<Highlight[]> {
    return this.api.getList(path`/users/${ownerId}/highlights`, readHighlight)
  }

  /**
   * A highlight begins with one story. Further ones are put in with `add`, under the id returned
   * here.
   */
  create(title: string, storyId: string): Promise<Highlight> {
    return this.own.send('POST', path`/highlights`, { body: { title, storyId }, read: readHighlight })
  }

  rename(id: string, title: string): Promise<Highlight> {
    return this.own.send('PATCH', path`/highlights/${id}`, { body: { title }, read: readHighlight })
  }

  /**
   * The error goes through `unlessMissing`, so that a highlight which is already gone doesn't
   * count as a failure. `remove` does the same for a story.
   */
  async delete(id: string) {
    await this.own.send('DELETE', path`/highlights/${id}`).catch(unlessMissing)
  }

  /**
   * Unlike the removals, this passes on each failure, also that the highlight is missing.
   */
  async add(id: string, storyId: string) {
    await this.own.send('PUT', path`/highlights/${id}/stories/${storyId}`)
  }

  async remove(id: string, storyId: string) {
    await this.own.send('DELETE', path`/highlights/${id}/stories/${storyId}`).catch(unlessMissing)
  }
}

export const highlightsRepositoryProvider = provider(
  'highlightsRepository',
  ref => new HighlightsRepository(ref.watch(apiClientProvider), ref.watch(ownApiClientProvider)),
)
