import { messageOf } from '@/core/text/messageOf'
import { MessageCardShell } from '../../MessageCardShell'

export const adminErrorText = (failure: unknown): string => messageOf(failure, '操作失败，请重试')

/** What the server says of an operation, and nothing to press. */
export const AdminNote = ({ children }: { children?: string }) => (
  <MessageCardShell inChat>
    <p role="status" className="whitespace-pre-line">
      {children}
    </p>
  </MessageCardShell>
)
