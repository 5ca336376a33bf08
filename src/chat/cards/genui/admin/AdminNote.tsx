import { messageOf } from '@/core/text/messageOf'
import { MessageCardShell } from '../../MessageCardShell'

export const adminErrorText = (failure: unknown): string => messageOf(failure, '操作失败，请重试')

/** The server's message about an administrative operation, without buttons. */
export const AdminNote = ({ children }: { children?: string }) => (
  <MessageCardShell inChat>
    <p role="status" className="whitespace-pre-line">
      {children}
    </p>
  </MessageCardShell>
)
