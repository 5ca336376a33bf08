import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { InviteApi } from '@/services/InviteApi'

const { useInviteCode: sendCode } = InviteApi

/** Both get their reward; a refusal comes with its reason. */
export async function acceptInvite(code: string): Promise<{ success: boolean; message?: string }> {
  const answer = await sendCode(code)
  if (answer.success) recordsChanged('invite', 'subscriptions')
  return answer
}
