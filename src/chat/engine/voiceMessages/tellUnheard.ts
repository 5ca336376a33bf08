import { ApiError } from '@/core/http/ApiError'
import { messageOf } from '@/core/text/messageOf'
import { earlyToast } from '@/ui/overlays/earlyToast'

/** So long a recording that was not heard can be sent again: minutes of dictation need not be spoken twice. */
const KEPT_MS = 60_000
const NOT_IMPLEMENTED = 501

/** Offers to send a recording again, but not to a server that has no ears: the notice would lie over the page in vain. */
export function tellUnheard(failure: unknown, otherwise: string, sendAgain: () => void): void {
  const canHelp = !(failure instanceof ApiError && failure.status === NOT_IMPLEMENTED)
  const again = { duration: KEPT_MS, action: { label: '重试', onClick: sendAgain } }
  earlyToast.error(messageOf(failure, otherwise), canHelp ? again : undefined)
}
