import { usePathname, useSearch } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'

const messageIdIn = (search: string): string | undefined => new URLSearchParams(search).get('messageId') ?? undefined

/** The message that the chat's address names, as in "/?messageId=…". It leaves the address once it has been shown. */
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
