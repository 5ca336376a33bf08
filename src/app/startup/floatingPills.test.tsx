import { fireEvent, render, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { navigate } from 'wouter/use-browser-location'
import { usePlayingItemStore } from '@/chat/engine/playback/playingItem'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { CountdownStore } from '@/records/planning/focus/CountdownStore'
import { FloatingFocusPill } from '@/records/planning/focus/FloatingFocusPill'
import { FloatingAudioPlayer } from './FloatingAudioPlayer'

const countdown = () => CountdownStore.getState()

beforeEach(() => {
  countdown().setSession({ todoId: 'walk', todoTitle: '散步' })
  countdown().start()
  usePlayingItemStore.getState().clear()
})

const dragBy = (button: Element, pixels: number) => {
  fireEvent.pointerDown(button, { clientX: 300, clientY: 80 })
  fireEvent.pointerMove(button, { clientX: 300 - pixels, clientY: 80 })
  fireEvent.pointerUp(button, { clientX: 300 - pixels, clientY: 80 })
  fireEvent.click(button)
}

test.each([
  [4, '/focus'],
  [6, '/goals'],
])('after dragging the pill by %d px, the page is %s', (pixels, page) => {
  navigate('/goals')
  render(<FloatingFocusPill />)
  dragBy(screen.getByRole('button', { name: '打开专注' }), pixels)
  expect(location.pathname).toBe(page)
})

test.each(['/', '/focus'])('the countdown pill is hidden on %s', (page) => {
  navigate(page)
  const { container } = render(<FloatingFocusPill />)
  expect(container.childElementCount).toBe(0)
})

test('a collapsed pill expands for another todo, and shows that it is paused', () => {
  navigate('/goals')
  const { rerender } = render(<FloatingFocusPill />)
  fireEvent.click(screen.getByRole('button', { name: '收起' }))
  expect(screen.queryByText('散步')).toBeNull()
  countdown().setSession({ todoId: 'read', todoTitle: '读书' })
  countdown().start()
  countdown().pause()
  rerender(<FloatingFocusPill />)
  expect([screen.queryByText('读书') === null, screen.queryByText('已暂停') === null]).toEqual([false, false])
})

test('the home page shows the music track itself, but a voice message still gets a floating player', () => {
  navigate('/')
  useAudioPlayerStore.setState({ current: { id: 'a', url: 'blob:a', filename: '海浪.mp3' }, isPlaying: true })
  const view = render(<FloatingAudioPlayer />)
  expect(view.container.childElementCount).toBe(0)
  useAudioPlayerStore.setState({ current: null, isPlaying: false })
  usePlayingItemStore.getState().register({ messageId: 'm', url: 'blob:m', title: '语音' }, true)
  view.rerender(<FloatingAudioPlayer />)
  fireEvent.click(screen.getByRole('button', { name: '关闭播放' }))
  view.rerender(<FloatingAudioPlayer />)
  expect([view.container.childElementCount, usePlayingItemStore.getState().item]).toEqual([0, null])
})
vi.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue(undefined)
