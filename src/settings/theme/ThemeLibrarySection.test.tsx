import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { signInTo } from '@/core/session/testSession'
import { handleAppearanceToolResult } from '@/shell/theme/appearanceBus'
import { testThemeSpec } from '@/shell/theme/testTheme'
import { themeLibraryApi } from '@/shell/theme/themeLibrary'
import { useThemeStore } from '@/shell/theme/themeStore'
import { createTestServer } from '../../../server/testServer'
import { ThemeLibrarySection } from './ThemeLibrarySection'

test('a new theme is added to the open list, and a preview that was closed does not open again', async () => {
  const { id } = await signInTo(createTestServer())
  useThemeStore.setState({ _accountId: id })
  const cream = { id: 'cream', name: '奶油', description: '', spec: testThemeSpec(), assets: [] }
  vi.spyOn(themeLibraryApi, 'getTheme').mockResolvedValue(cream)
  const list = vi.spyOn(themeLibraryApi, 'listThemes').mockResolvedValue([])
  render(<ThemeLibrarySection wantedId="cream" />)
  fireEvent.keyDown(await screen.findByRole('dialog'), { key: 'Escape' })
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())

  list.mockResolvedValue([cream, { ...cream, id: 'tide', name: '潮间带' }])
  act(() => handleAppearanceToolResult('create_app_theme'))
  await screen.findByText('潮间带')
  expect(screen.getAllByRole('heading', { level: 3 }).map(({ textContent }) => textContent)).toEqual(['奶油', '潮间带'])
  expect(screen.queryByRole('dialog')).toBeNull()

  // `wantedId` is still "cream". After the theme was deleted, its card must disappear anyway.
  list.mockResolvedValue([])
  act(() => handleAppearanceToolResult('delete_app_theme'))
  await screen.findByText('还没有自制主题')
})
