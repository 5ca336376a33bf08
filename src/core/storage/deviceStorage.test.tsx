/*
 * Checks that a storage event makes a persisted store load its entry again.
 */
import { createStore } from 'zustand'
import { persist } from 'zustand/middleware'
import { deviceStorage, followOtherTabs } from './deviceStorage'

test('a store follows what the user changes in another tab', () => {
  const store = createStore(persist(() => ({ size: 'small' }), { name: 'size', storage: deviceStorage }))
  followOtherTabs(store)
  localStorage.setItem('size', JSON.stringify({ state: { size: 'large' }, version: 0 }))
  // Browsers send this event only to other tabs, so the test sends it itself.
  window.dispatchEvent(new StorageEvent('storage', { key: 'size' }))
  expect(store.getState().size).toBe('large')
})
