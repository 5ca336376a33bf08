import { act, renderHook } from '@testing-library/react'
import type { DriveItem } from '@/services/driveApi'
import type { DriveSpace } from '../files/DriveSpace'
import { useVideoOpener } from './useVideoOpener'

test('a removed video closes its own player, but not that of the next video', async () => {
  const space = { addressOf: async ({ url }: DriveItem) => url } as DriveSpace
  const { result } = renderHook(() => useVideoOpener(space, () => undefined))
  const play = (id: string) => act(() => result.current.play({ id, url: `/${id}.mp4` } as DriveItem))
  await play('潮')
  // A slow request that removes 潮 calls the `closeIfGone` from its start, although the user has opened 雪 meanwhile.
  const { closeIfGone } = result.current
  await play('雪')
  act(() => closeIfGone(['潮']))
  expect(result.current.player).toBeTruthy()
  act(() => closeIfGone(['雪']))
  expect(result.current.player).toBeFalsy()
})
