import { act, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { useNotesShareImportStore } from '@/chat/engine/attachments/shareImportStores'
import { useChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { ComposerContext } from '@/chat/screen/composer/ComposerContext'
import { useSharedNotes } from './useSharedNotes'

const Taker = () => {
  useSharedNotes()
  return null
}

function Composer() {
  const [text, setText] = useState('先写的')
  const attachments = useChatAttachments()
  return (
    <ComposerContext
      value={{ text, setText, attachments, isBusy: false, isTranscribing: false, focus: () => undefined }}
    >
      <Taker />
      <output>{`${text} ${attachments.waiting.images.length}`}</output>
    </ComposerContext>
  )
}

test('when another app shares 25 photos one by one, the composer takes 20 of them and keeps its text', async () => {
  render(<Composer />)
  const shared = useNotesShareImportStore.getState()
  for (let at = 0; at < 25; at += 1) {
    const file = new File(['x'], `${at}.jpg`, { type: 'image/jpeg' })
    await act(async () =>
      shared.pushPendingImport([{ id: String(at), type: 'image', url: `blob:${at}`, file, name: file.name, size: 1 }]),
    )
    await waitFor(() => expect(useNotesShareImportStore.getState().pendingImport).toBeNull())
  }
  act(() => shared.pushPendingText('来自网页'))
  await waitFor(() => expect(screen.getByRole('status').textContent).toBe('先写的\n来自网页 20'))
})
