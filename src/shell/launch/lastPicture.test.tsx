import { beforeEach, expect, test, vi } from 'vitest'
import { clearAuthSession, saveAuthSession } from '@/auth/sessionRecord'
import { keepLastPicture, readLastPicture, removePictureAtRest } from './lastPicture'

const ROWS = '<p data-message-id="1">你好</p><textarea id="a"></textarea><img src="https://files/x?sign=1" alt="" />'

beforeEach(() => {
  localStorage.clear()
  saveAuthSession('t', { id: 'ann', username: 'Ann' })
  document.body.innerHTML = `<div id="root">${ROWS}</div>`
})

test('the page comes back as it was left, without names and addresses', () => {
  document.querySelector('textarea')!.value = '写到一半'
  keepLastPicture()
  expect(readLastPicture('ann')).toBe('<p>你好</p><textarea>写到一半</textarea><img alt="">')
})

test('the day on which it was left is called today on that day only', () => {
  document.getElementById('root')!.innerHTML = '今天 · 12月31日'
  keepLastPicture()
  expect(readLastPicture('ann')).toBe('今天 · 12月31日')
  vi.useFakeTimers({ now: Date.now() + 24 * 3600_000 })
  expect(readLastPicture('ann')).toBe('12月31日')
  vi.useRealTimers()
})

test.each([
  ['another user', 'ben', () => undefined],
  ['nobody signed in', 'ann', () => localStorage.removeItem('token')],
])('%s sees nothing of it', (_, userId, change) => {
  keepLastPicture()
  change()
  expect(readLastPicture(userId)).toBeNull()
})

test('a page that another tab signed out keeps nothing, though the id still stands there', () => {
  clearAuthSession()
  keepLastPicture()
  expect(JSON.stringify(localStorage)).not.toContain('你好')
})

test('a secret that is uncovered is never written down', () => {
  document.getElementById('root')!.innerHTML = '<span class="secret-chip" data-state="revealed">13812345678</span>'
  keepLastPicture()
  expect(readLastPicture('ann')).toBeNull()
})

test('the picture stays until the cards below it are drawn, or the user reaches for the page', async () => {
  vi.useFakeTimers()
  const open = () => {
    document.body.innerHTML =
      '<div id="root"><div data-cmp="ChatMessageArea"><i data-slot="skeleton"></i></div></div><div id="last-picture"></div>'
    removePictureAtRest()
  }
  const isThere = () => !!document.getElementById('last-picture')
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
