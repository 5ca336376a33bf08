import { isRefusal } from '@/core/http/ApiError'
import { InviteApi } from '@/services/InviteApi'

const { useInviteCode: sendCode } = InviteApi

/**
 * Codes that were sent but got no response. If the user sends such a code again and the server says "already invited",
 * the first request had succeeded.
 */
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
