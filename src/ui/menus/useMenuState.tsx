import { useState } from 'react'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'

/** The open state of a menu that the back action closes first. */
export function useMenuState() {
  const [open, onOpenChange] = useState(false)
  return { open, onOpenChange, closer: open && <CloseOnBack close={() => onOpenChange(false)} /> }
}

function CloseOnBack({ close }: { close: () => void }) {
  useBackInterceptor(() => {
    close()
    return true
  })
  return null
}
