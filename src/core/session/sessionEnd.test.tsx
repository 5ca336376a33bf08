/*
 * Checks that the end of a session runs the registered clean-ups and deletes the user's stored
 * entries, while other entries stay.
 */
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { appLogger } from '@/core/log/appLogger'
import { clearAtSessionEnd, endsWithSession, onSessionEnd } from './sessionEnd'
import { userStorage, userStore, userTabStore } from './userStore'

beforeEach(() => {
  appLogger.enableConsoleLog = false
  localStorage.clear()
})

test('all clean-ups run, also after one that fails, and stores are reset', () => {
  const useNotes = create<{ text: string }>()(
    persist(() => ({ text: '' }), { name: 'notes', storage: userStorage, version: 0 }),
  )
  // Registered before the store, so the error comes first and the reset has to follow it.
  onSessionEnd('traces', () => {
    throw new Error('broken')
  })
  endsWithSession(useNotes)
  useNotes.setState({ text: '只给自己看' })
  clearAtSessionEnd('traces')
  // The reset saves 'notes' once more, so null also shows that the entries are deleted after it.
  expect([useNotes.getState().text, localStorage.getItem('notes')]).toEqual(['', null])
})

test('data of the user from an earlier run are deleted without opening their page, and settings of the device stay', async () => {
  userStore.write('sms:138', '1')
  userTabStore.write('profile', '{}')
  localStorage.setItem('density', 'compact')
  // The fresh module has empty slots, so only the stored lists of keys lead to the entries.
  vi.resetModules()
  const nextRun = await import('./sessionEnd')
  nextRun.clearAtSessionEnd('traces')
  expect([localStorage.length, localStorage.getItem('density'), sessionStorage.length]).toEqual([1, 'compact', 0])
})
