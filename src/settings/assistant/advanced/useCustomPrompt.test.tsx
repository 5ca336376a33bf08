import { act, renderHook } from '@testing-library/react'
import { clearAllChatDrafts } from '@/chat/engine/drafts/chatDrafts'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { changeSettings } from '../data/settingsEdits'
import { useCustomPrompt } from './useCustomPrompt'

vi.mock('../data/settingsEdits')

afterEach(() => {
  clearAllChatDrafts()
  act(() => clearAtSessionEnd('traces'))
})

test('after the user has typed the saved text again, a newer one from the server is shown', () => {
  const { result, rerender } = renderHook(({ saved }) => useCustomPrompt(saved), { initialProps: { saved: '简短' } })
  act(() => result.current.write('简短些'))
  act(() => result.current.write('简短'))
  rerender({ saved: '用粤语' })
  expect(result.current.text).toBe('用粤语')
})

test.each([true, false])(
  'the old text, restored during a save (successful: %s), stays in the field and can be saved afterwards',
  async (isSaved) => {
    let answer = (_isSaved: boolean): void => undefined
    vi.mocked(changeSettings).mockImplementation(() => new Promise((resolve) => (answer = resolve)))
    const { result, rerender } = renderHook(({ saved }) => useCustomPrompt(saved), { initialProps: { saved: '简短' } })
    act(() => result.current.write('长些'))
    act(() => void result.current.save())
    // The settings contain the new text as soon as the save begins.
    rerender({ saved: '长些' })
    act(() => result.current.write('简短'))
    expect(result.current.text).toBe('简短')
    await act(async () => answer(isSaved))
    rerender({ saved: isSaved ? '长些' : '简短' })
    expect(result.current.text).toBe('简短')
    act(() => void result.current.save())
    expect(vi.mocked(changeSettings).mock.calls.slice(1)).toEqual(
      isSaved ? [[{ customPrompt: '简短', customPromptBefore: '长些' }]] : [],
    )
    vi.mocked(changeSettings).mockReset()
  },
)
