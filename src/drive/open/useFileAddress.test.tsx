import { renderHook } from '@testing-library/react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import type { DriveItem } from '@/services/driveApi'
import type { DriveSpace } from '../files/DriveSpace'
import { useFileAddress } from './useFileAddress'

const photo = (id: string) => ({ id }) as DriveItem

test('a file that was slow to decrypt isn’t opened after the user has left or has opened another one', async () => {
  const decrypted = new Map<string, () => void>()
  const space = {
    addressOf: ({ id }: DriveItem) => new Promise<string>((done) => decrypted.set(id, () => done(`blob:${id}`))),
  } as DriveSpace
  let active = true
  const { result, rerender } = renderHook(() => useFileAddress(space), {
    wrapper: ({ children }) => <PageActivityProvider active={active}>{children}</PageActivityProvider>,
  })
  const [first, second] = [result.current(photo('潮')), result.current(photo('雪'))]
  decrypted.forEach((finish) => finish())
  expect(await Promise.all([first, second])).toEqual([undefined, 'blob:雪'])

  const late = result.current(photo('风'))
  active = false
  rerender()
  decrypted.get('风')!()
  expect(await late).toBeUndefined()
})
