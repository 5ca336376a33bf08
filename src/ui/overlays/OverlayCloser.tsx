import { Dialog } from 'radix-ui'
import { useRef } from 'react'
import { useBackInterceptor } from '@/core/base/useBackInterceptor'

/**
 * Closes an overlay by code on the user's own road: through the primitive, which tells whoever
 * opened it. Takes part in the back action while the overlay is there.
 */
export function useOverlayCloser() {
  const closer = useRef<HTMLButtonElement>(null)
  const close = () => closer.current?.click()
  const element = (
    <>
      <BackCloser close={close} />
      <Dialog.Close ref={closer} hidden tabIndex={-1} />
    </>
  )
  return { close, closer: element }
}

function BackCloser({ close }: { close: () => void }) {
  useBackInterceptor(() => {
    close()
    return true
  })
  return null
}
