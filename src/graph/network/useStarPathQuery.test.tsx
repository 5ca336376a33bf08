/*
 * Checks that the hook drops responses which come too late, and that the highlight picks the right
 * relations. `getPath` is mocked with promises that the test resolves by hand, so it decides when
 * each response arrives.
 */
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { GraphApi, type GraphPath } from '@/services/GraphApi'
import { highlightPath, useStarPathQuery } from './useStarPathQuery'

const edge = (source: string, target: string) => ({ id: `${source}${target}`, source, target, strength: 1 })

test('a late response for a cleared target or a previous centre is ignored', async () => {
  // Resolvers in the order of the requests: 0 belongs to b, 1 to c and 2 to e.
  const answers: ((path: GraphPath) => void)[] = []
  vi.spyOn(GraphApi, 'getPath').mockImplementation(() => new Promise((resolve) => answers.push(resolve)))
  const { result, rerender } = renderHook(({ centre }) => useStarPathQuery(centre), { initialProps: { centre: 'a' } })
  const find = (id: string) => act(() => void result.current.findPath({ id, name: id }))
  const answer = (at: number, ...ids: string[]) =>
    act(async () => answers[at]!({ path: ids.map((nodeId) => ({ nodeId })), length: ids.length }))
  find('b')
  act(() => result.current.clear())
  await answer(0, 'a', 'b')
  expect(result.current.route).toEqual({})
  find('c')
  rerender({ centre: 'd' })
  await answer(1, 'a', 'c')
  expect(result.current.route).toEqual({})
  find('e')
  // Without ids the path is empty and its length is 0, which must give a message, not a path.
  await answer(2)
  expect(result.current.route.message).toBe('两者之间暂无关联路径')
})

test('a path highlights its stars and the relations between them, in either direction', () => {
  // `cb` runs against the path and still counts. `ac` joins two stars that aren't neighbours on
  // it, so it's left out.
  const edges = [edge('a', 'b'), edge('c', 'b'), edge('a', 'c')]
  const { edgeIds } = highlightPath({ nodeIds: ['a', 'b', 'c'], steps: 3 }, edges)
  expect([...edgeIds]).toEqual(['ab', 'cb'])
})
