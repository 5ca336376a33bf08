import { act, renderHook, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { apiClient } from '@/core/http/apiClient'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { signInTo } from '@/core/session/testSession'
import { DiariesApi } from '@/services/DiariesApi'
import { GraphApi } from '@/services/GraphApi'
import { removeStarFromCopies, renameStarInCopies } from '@/services/starCopies'
import { createTestServer } from '../../../server/testServer'
import { useProfileNode, useProfileSubgraph, useProfileVisualization } from './starQueries'

let ids: Record<string, string>

beforeEach(async () => {
  const server = createTestServer()
  await signInTo(server)
  await apiClient.post('/diaries', { content: '和阿宁去江边。', tags: ['散步'], location: '滨江步道' })
  const { nodes } = await GraphApi.getVisualization()
  ids = Object.fromEntries(nodes.map(({ name, id }) => [name, id]))
})

test('an open star follows when one of its records is deleted', async () => {
  const { result } = renderHook(() => useProfileNode(ids['阿宁']).data?.node.mentionCount)
  const diary = await DiariesApi.create({ content: '和阿宁吃饭。', date: '2026-03-05' })
  await waitFor(() => expect(result.current).toBe(2))
  await DiariesApi.delete(diary.id)
  await waitFor(() => expect(result.current).toBe(1))
})

test('the maps are not drawn anew when they are loaded again without changes', async () => {
  const { result } = renderHook(() => [useProfileVisualization(), useProfileSubgraph(ids['散步']!)])
  const read = () => result.current.map(({ data }) => data)
  await waitFor(() => expect(read().every(Boolean)).toBe(true))
  const before = read()
  await act(async () => Promise.all(result.current.map(({ refresh }) => refresh())))
  read().forEach((data, at) => expect(data).toBe(before[at]))
})

test('a renamed or deleted star is updated on every screen with stars, without another request', async () => {
  const { result } = renderHook(() => ({
    sky: useProfileVisualization().data,
    near: useProfileSubgraph(ids['散步']!).data,
    friend: useProfileNode(ids['散步']).data,
    own: useProfileNode(ids['阿宁']).data,
  }))
  await waitFor(() => expect(Object.values(result.current).every(Boolean)).toBe(true))
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  const names = () => {
    const { sky, near, friend, own } = result.current
    const relations = [...(friend?.outgoingRelations ?? []), ...(friend?.incomingRelations ?? [])]
    return [
      sky?.nodes.map(({ name }) => name).sort(),
      near?.nodes.map(({ name }) => name).sort(),
      relations.map(({ toNode, fromNode }) => (toNode ?? fromNode)!.name).sort(),
      own?.node.name,
    ]
  }
  await renameStarInCopies(ids['阿宁']!, { name: '宁宁', content: '' })
  const renamed = ['宁宁', '散步', '滨江步道']
  await waitFor(() => expect(names()).toEqual([renamed, renamed, ['宁宁', '滨江步道'], '宁宁']))
  await removeStarFromCopies(ids['阿宁']!)
  const left = ['散步', '滨江步道']
  await waitFor(() => expect(names()).toEqual([left, left, ['滨江步道'], undefined]))
  expect(result.current.own).toBeNull()
  expect(result.current.sky!.edges).toHaveLength(1)
})
