import { isRefusal } from '@/core/http/ApiError'
import { InviteApi } from '@/services/InviteApi'

const { useInviteCode: sendCode } = InviteApi

/** Sent without an answer. That the user was invited already may then be its own work. */
const unanswered = new Set<string>()

export async function acceptInvite(code: string): Promise<{ success: boolean; message?: string }> {
  try {
    const { success, message } = await sendCode(code)
    return { success: success || (unanswered.delete(code) && !!message?.includes('邀请过')), message }
  } catch (failure) {
    if (!isRefusal(failure)) unanswered.add(code)
    throw failure
  }
}
