import { beforeEach, expect, test } from 'vitest'
import { clearAuthSession, saveAuthSession } from '@/auth/sessionRecord'
import { keepLastPicture, readLastPicture } from './lastPicture'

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
