import { whenIdle } from '@/core/activity/whenIdle'
import { registerPrivateTracks } from '@/media/audio/privateAudio'
import { followPrivacyOfOtherTabs } from '@/media/private/privacyChanges'
import { registerVaultFiles } from '@/media/private/vaultFiles'
import type { FeatureBindings } from './FeatureBindings'
import { page } from './lazyParts'

const IDLE_AT_LAST_MS = 5_000

export const vault: FeatureBindings = {
  bind: () => {
    followPrivacyOfOtherTabs(async (change) =>
      (await import('@/vault/privacy/scrubQueryCache')).scrubQueryCache(change),
    )
    registerVaultFiles({
      moveIn: async (files) => (await import('@/vault/privacy/moveIntoVault')).moveIntoVault(files),
      read: async ({ fileId }) => (await import('@/vault/files/VaultMediaService')).VaultMediaService.fetchBlob(fileId),
      followPrivate: async (fileIds) => {
        // This runs at each start and searches all cached copies for files of private messages, so it waits until the
        // app is idle.
        await whenIdle(IDLE_AT_LAST_MS)
        return (await import('@/vault/privacy/followPrivate')).followPrivate(fileIds)
      },
      remove: async (fileId) => (await import('@/vault/privacy/deleteFromVault')).deleteFromVault(fileId),
    })
    registerPrivateTracks(async () => (await import('@/vault/space/privateTracks')).listPrivateTracks())
  },
  pages: { '/private': page(() => import('@/vault/page/PrivateSpacePage'), 'PrivateSpacePage') },
}
