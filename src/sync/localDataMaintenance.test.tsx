/*
 * Tests when `clearAllLocalData` stops early and when it returns false, with two cleaners added to
 * the shared list.
 */
import { featureCleaners } from './featureCleaners'
import { LocalDataMaintenance } from './localDataMaintenance'

test('if a user signs in again before all their data is deleted, the new data is kept', async () => {
  const forgetDrafts = vi.fn()
  // The first cleaner signs ann in during her own deletion, so the second one must not run for
  // her.
  featureCleaners.push(['慢', () => localStorage.setItem('userId', 'ann')], ['草稿', forgetDrafts])
  await LocalDataMaintenance.clearAllLocalData('ann')
  expect(forgetDrafts).not.toHaveBeenCalled()
  await LocalDataMaintenance.clearAllLocalData('bob')
  expect(forgetDrafts).toHaveBeenCalledWith('bob')
  forgetDrafts.mockRejectedValueOnce(new Error('busy'))
  expect(await LocalDataMaintenance.clearAllLocalData('bob')).toBe(false)
  featureCleaners.length = 0
})
