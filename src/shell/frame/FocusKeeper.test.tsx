import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { useLocation } from 'wouter'
import { appRouter } from '@/core/navigation/appRouter'
import { FocusKeeper } from './FocusKeeper'

/** Like a lock screen: its field has the focus at once, and is replaced by the content after typing. */
function Locked() {
  const [isOpen, setIsOpen] = useState(false)
  if (isOpen) return <button type="button">Inside</button>
  return <input aria-label="Lock" autoFocus onChange={() => setIsOpen(true)} />
}

function Pages() {
  const [path] = useLocation()
  return <div data-page="current">{path === '/private' ? <Locked /> : <h1>Home</h1>}</div>
}

test.each(['opened first', 'opened from another'])(
  'a page %s keeps the focus when its focused field is replaced',
  async (way) => {
    appRouter.push(way === 'opened first' ? '/private' : '/')
    render(
      <>
        <Pages />
        <FocusKeeper />
      </>,
    )
    act(() => appRouter.push('/private'))
    fireEvent.change(screen.getByLabelText('Lock'), { target: { value: '1' } })
    await waitFor(() => expect(document.activeElement).toBe(screen.getByText('Inside')))
  },
)

test('a dialog that closes after a change of page leaves the focus to the next page', async () => {
  appRouter.push('/private')
  const app = (dialog: boolean) => (
    <>
      <Pages />
      {dialog && (
        <div role="dialog">
          <input aria-label="Name" />
        </div>
      )}
      <FocusKeeper />
    </>
  )
  const { rerender } = render(app(true))
  screen.getByLabelText('Name').focus()
  act(() => appRouter.push('/'))
  await new Promise((resolve) => setTimeout(resolve, 150))
  rerender(app(false))
  await waitFor(() => expect(document.activeElement).toBe(screen.getByText('Home')))
})

test('when a focused composer is removed, that of the next segment gets the focus, even if it appears a moment later', async () => {
  const app = (composer?: string) => (
    <>
      <div data-page="memory">
        <button type="button">Search</button>
        <div>{composer && <textarea key={composer} data-chat-input="" aria-label={composer} />}</div>
      </div>
      <FocusKeeper />
    </>
  )
  const { rerender } = render(app('Files'))
  screen.getByLabelText('Files').focus()
  rerender(app())
  await new Promise((resolve) => setTimeout(resolve, 150))
  rerender(app('Notes'))
  await waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText('Notes')))
})
