import { fireEvent, render, screen } from '@testing-library/react'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { DesktopHeaderBackHidden, DesktopPageHeader } from './DesktopPageHeader'
import { MobilePageHeader } from './MobilePageHeader'
import { MobileTabHeader } from './MobileTabHeader'
import { SegmentedPageHeader } from './SegmentedPageHeader'

const openWindow = (width: number, path = '/') => {
  Object.assign(window, { innerWidth: width })
  window.history.replaceState(null, '', path)
}
const buttons = () => screen.queryAllByRole('button').map((button) => button.getAttribute('aria-label'))

describe('on phones', () => {
  beforeEach(() => openWindow(390))

  it.each([
    ['/', '岚汐记', ['打开菜单', '搜索']],
    ['/notes', '随记', ['搜索']],
    ['/notes/stream', '随记', ['返回', '搜索']],
    ['/diaries/2026', '日记', ['返回']],
    ['/profile', '岚汐记', ['返回']],
  ])('%s has its own title and buttons', (path, title, labels) => {
    openWindow(390, path)
    render(<MobileTabHeader />)
    expect(screen.getByRole('heading').textContent).toBe(title)
    expect(buttons()).toEqual(labels)
  })

  it.each([true, false])('the back button calls onBack, which may ask before leaving (history: %s)', (canGoBack) => {
    openWindow(390, '/diary-detail')
    vi.stubGlobal('navigation', { canGoBack, back: vi.fn() })
    const onBack = vi.fn()
    render(<MobilePageHeader title="日记" onBack={onBack} />)
    fireEvent.click(screen.getByRole('button', { name: '返回' }))
    expect(onBack).toHaveBeenCalledOnce()
  })
})

it('shows one header for the width, with its actions once', () => {
  const onChange = vi.fn()
  const header = (activeId: 'a' | 'b') => (
    <SegmentedPageHeader
      title="记忆"
      ariaLabel="记忆分段"
      items={[
        { id: 'a', label: '随记' },
        { id: 'b', label: '日记' },
      ]}
      activeId={activeId}
      onChange={onChange}
      dots={{ a: true, b: true }}
      actions={<button type="button">添加</button>}
    />
  )
  for (const width of [390, 1440]) {
    openWindow(width, '/notes')
    const { unmount, rerender } = render(header('a'))
    expect(screen.getAllByText('添加')).toHaveLength(1)
    expect(screen.queryByTestId('segment-dot-a')).toBeNull()
    fireEvent.keyDown(screen.getByRole('tab', { name: '随记' }), { key: 'ArrowRight' })
    expect(onChange).toHaveBeenLastCalledWith('b')
    rerender(header('b'))
    expect(screen.getByRole('tab', { name: '随记，有更新' })).toBeTruthy()
    unmount()
  }
})

it('hides the back button in layouts that have their own navigation', () => {
  openWindow(1440)
  const header = <DesktopPageHeader title="主题" onBack={vi.fn()} />
  const { rerender } = render(header)
  expect(buttons()).toEqual(['返回'])
  rerender(<DesktopHeaderBackHidden value={true}>{header}</DesktopHeaderBackHidden>)
  expect(buttons()).toEqual([])
})
