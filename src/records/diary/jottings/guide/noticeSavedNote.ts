import { toast } from 'sonner'
import { isLocalId } from '@/core/storage/localIds'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'

/** Tells a new user once where the first jotting was saved. */
export function noticeSavedNote(userId: string | undefined, { id }: { id: string }): void {
  if (!userId || !useOnboardingStore.getState().markFirstNoteSaved(userId)) return
  const description = isLocalId(id) ? '已存到这台设备，联网后自动同步。' : undefined
  toast.success('已保存到「记忆 → 随记」', { description })
}
