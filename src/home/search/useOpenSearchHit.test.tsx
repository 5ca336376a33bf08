import { renderHook } from '@testing-library/react'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { signInTo } from '@/core/session/testSession'
import { SearchApi } from '@/services/SearchApi'
import { mediaOf } from '../../../server/media'
import { createTestServer } from '../../../server/testServer'
import { searchHitHref } from './searchKinds'
import { useOpenSearchHit } from './useOpenSearchHit'

test('a photo opened from the results shows when it was taken, not when it was uploaded', async () => {
  const server = createTestServer()
  const { id: userId } = await signInTo(server)
  const photos = mediaOf(server.world)
  const photo = { type: 'image', mimeType: 'image/png', size: 1 }
  const shotAt = '2019-05-01T08:00:00.000Z'
  photos.insert(userId, { ...photo, filename: '西湖.png', shotAt })
  photos.insert(userId, { ...photo, filename: '截图.png' })
  const { result } = renderHook(useOpenSearchHit)
  for (const [name, time] of [
    ['西湖', shotAt],
    ['截图', undefined],
  ] as const) {
    const [hit] = await SearchApi.searchAll(name)
    result.current(hit!)
    expect(useImageViewerStore.getState().state?.shotAt).toBe(time)
  }
})

test('a message of a cloud task or project opens in its own conversation', () => {
  const hrefOf = (sessionId: string) =>
    searchHitHref({ id: 'm', type: 'chat', title: '', date: '', extra: { sessionId } })
  expect(['chat', 'goal:g', 'task:draft-1', 'task:t', 'project:p'].map(hrefOf)).toEqual([
    '/?messageId=m',
    '/?sessionId=goal%3Ag&messageId=m',
    '/?sessionId=task%3Adraft-1&messageId=m',
    '/tasks/detail?id=t',
    '/project-conversation?id=p',
  ])
})
