import { act, renderHook } from '@testing-library/react'
import { useUncachedRequest } from './useUncachedRequest'

test('a late response to an earlier key is ignored, and a failed request can be repeated', async () => {
  const asked = new Map<string, { resolve: (answer: string) => void; reject: (failure: Error) => void }>()
  const { result, rerender } = renderHook(
    ({ id }: { id?: string }) =>
      useUncachedRequest({
        key: id,
        ask: () => new Promise<string>((resolve, reject) => asked.set(id!, { resolve, reject })),
      }),
    { initialProps: { id: undefined as string | undefined } },
  )
  expect([asked.size, result.current.isLoading]).toEqual([0, false])
  rerender({ id: 'first' })
  rerender({ id: 'second' })
  await act(async () => asked.get('first')!.resolve('late'))
  expect([result.current.data, result.current.isLoading]).toEqual([undefined, true])
  await act(async () => asked.get('second')!.reject(new Error('断了')))
  expect([result.current.hasFailed, result.current.isLoading]).toEqual([true, false])
  act(result.current.retry)
  expect([result.current.hasFailed, result.current.isLoading]).toEqual([false, true])
  await act(async () => asked.get('second')!.resolve('there'))
  expect(result.current.data).toBe('there')
})
