import { renderHook } from '@testing-library/react'
import { useMessagePlayback } from './useMessagePlayback'

test.each([
  ['left in the middle goes on from there', 3, 3],
  ['heard to its end begins anew', 5, 0],
])('a voice of six seconds that was %s', (_, heard, next) => {
  const message = { id: 'a' }
  const playing = { message, playingMessageId: 'a', playbackCurrentTime: heard }
  const { result, rerender } = renderHook((props) => useMessagePlayback(props, 6), { initialProps: playing })
  expect(result.current.pausedTime).toBe(heard)
  rerender({ message } as typeof playing)
  expect(result.current.pausedTime).toBe(next)
})
