import { beforeEach, expect, test, vi } from 'vitest'
import { clearAuthSession, saveAuthSession } from '@/auth/sessionRecord'
import { saveHomeSnapshot, readHomeSnapshot, hideHomeSnapshotWhenReady } from './homeSnapshot'

const ROWS = '<p data-message-id="1">你好</p><textarea id="a"></textarea><img src="https://files/x?sign=1" alt="" />'

beforeEach(() => {
  localStorage.clear()
  saveAuthSession('t', { id: 'ann', username: 'Ann' })
  document.body.innerHTML = `<div id="root">${ROWS}</div>`
})

test('the page is restored as it was left, without ids and image URLs', () => {
  document.querySelector('textarea')!.value = '写到一半'
  saveHomeSnapshot()
  expect(readHomeSnapshot('ann')).toBe('<p>你好</p><textarea>写到一半</textarea><img alt="">')
})

test('the day on which it was left is only called today on that day', () => {
  document.getElementById('root')!.innerHTML = '今天 · 12月31日'
  saveHomeSnapshot()
  expect(readHomeSnapshot('ann')).toBe('今天 · 12月31日')
  vi.useFakeTimers({ now: Date.now() + 24 * 3600_000 })
  expect(readHomeSnapshot('ann')).toBe('12月31日')
  vi.useRealTimers()
})

test.each([
  ['for another user', 'ben', () => undefined],
  ['when nobody is signed in', 'ann', () => localStorage.removeItem('token')],
])('%s the snapshot is not restored', (_, userId, change) => {
  saveHomeSnapshot()
  change()
  expect(readHomeSnapshot(userId)).toBeNull()
})

test('a page that was signed out by another tab saves no snapshot, although the user id is still stored', () => {
  clearAuthSession()
  saveHomeSnapshot()
  expect(JSON.stringify(localStorage)).not.toContain('你好')
})

test('a page with a revealed secret saves no snapshot', () => {
  document.getElementById('root')!.innerHTML = '<span class="secret-chip" data-state="revealed">13812345678</span>'
  saveHomeSnapshot()
  expect(readHomeSnapshot('ann')).toBeNull()
})

test('the snapshot stays until the cards below it are rendered, or the user touches the page', async () => {
  vi.useFakeTimers()
  const open = () => {
    document.body.innerHTML =
      '<div id="root"><div data-cmp="ChatMessageArea"><i data-slot="skeleton"></i></div></div><div id="home-snapshot"></div>'
    hideHomeSnapshotWhenReady()
  }
  const isThere = () => !!document.getElementById('home-snapshot')
  open()
  await vi.advanceTimersByTimeAsync(500)
  expect(isThere()).toBe(true)
  document.querySelector('i')!.replaceWith('卡片')
  await vi.advanceTimersByTimeAsync(200)
  expect(isThere()).toBe(false)
  open()
  window.dispatchEvent(new Event('pointerdown'))
  expect(isThere()).toBe(false)
  vi.useRealTimers()
})
