import { usePathname, useSearch } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'

const messageIdIn = (search: string): string | undefined => new URLSearchParams(search).get('messageId') ?? undefined

/** Reads the message id from the chat's URL, as in "/?messageId=…", and removes it once the message has been shown. */
export function useMessageInAddress() {
  const isHere = usePathname() === '/'
  const named = messageIdIn(useSearch())
  return {
    highlightMessageId: isHere ? named : undefined,
    onHighlighted: (messageId: string) => {
      const { pathname, search, hash } = window.location
      if (messageIdIn(search) !== messageId) return
      const query = new URLSearchParams(search)
      query.delete('messageId')
      appRouter.replace(pathname + (query.size ? `?${query.toString()}` : '') + hash)
    },
  }
}
