import { act, render, screen } from '@testing-library/react'
import type { ChatCardData } from '@/chat/engine/cards/types'
import { handleCardEvent } from '@/chat/engine/reply/cardEvents'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { mockMediaPlayback } from '@/media/testPlayback'
import { MusicCard } from './MusicCard'

const song = { id: 'ebb', url: 'blob:ebb', title: '退潮' }

test('a song starts by itself when a reply brings it, but never from a cached card', () => {
  const started = mockMediaPlayback()
  const remembered = { ...song, type: 'music', autoplay: true } as ChatCardData
  const { unmount } = render(<MusicCard card={remembered as never} />)
  expect(started).toEqual([])
  unmount()

  let card = remembered
  const onCard = (message: { card?: ChatCardData }) => (card = message.card!)
  const nothing = () => undefined
  const context = { shown: new Set<string>(), onCard, onAsyncTask: nothing }
  handleCardEvent({ type: 'music_created', data: song }, context)
  const fromServer: Partial<ChatCardData> = { ...card, autoplay: undefined }
  const shown = render(<MusicCard card={fromServer as never} />)
  expect([started, screen.getByText('正在播放') !== null]).toEqual([[song.url], true])

  act(() => useAudioPlayerStore.getState().stop())
  shown.unmount()
  render(<MusicCard card={card as never} />)
  expect(started).toEqual([song.url])
})
