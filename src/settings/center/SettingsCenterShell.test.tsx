import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { SettingsCenterShell } from './SettingsCenterShell'

test('unsaved text in a settings page survives resizing the window', async () => {
  vi.stubGlobal('matchMedia', () => Object.assign(new EventTarget(), { matches: true }))
  vi.stubGlobal('innerWidth', 1440)
  history.replaceState(null, '', '/profile/feedback')
  render(
    <SettingsCenterShell>
      <input aria-label="反馈" />
    </SettingsCenterShell>,
  )
  const field = screen.getByLabelText('反馈')
  fireEvent.change(field, { target: { value: '一半的话' } })
  for (const width of [1100, 1440]) {
    vi.stubGlobal('innerWidth', width)
    window.dispatchEvent(new Event('resize'))
    await waitFor(() => expect(screen.queryAllByRole('navigation')).toHaveLength(width > 1200 ? 1 : 0))
    expect(screen.getByLabelText('反馈')).toBe(field)
  }
})
