import { renderHook } from '@testing-library/react'
import { useMessagePlayback } from './useMessagePlayback'

test.each([
  ['stopped in the middle continues from there', 3, 3],
  ['played to its end starts from the beginning', 5, 0],
])('a recording of six seconds that was %s', (_, heard, next) => {
  const message = { id: 'a' }
  const playing = { message, playingMessageId: 'a', playbackCurrentTime: heard }
  const { result, rerender } = renderHook((props) => useMessagePlayback(props, 6), { initialProps: playing })
  expect(result.current.pausedTime).toBe(heard)
  rerender({ message } as typeof playing)
  expect(result.current.pausedTime).toBe(next)
})
