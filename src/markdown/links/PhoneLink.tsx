import type { MouseEvent, ReactNode } from 'react'
import { telHrefToNumber } from '@/core/navigation/safeLinks'
import { usePhoneSheet } from './PhoneActionSheet'

/** A phone number in a text. A tap opens a sheet with its actions. */
export function PhoneLink({ href, children }: { href: string; children: ReactNode }) {
  const { openPhoneSheet, phoneSheet } = usePhoneSheet()
  const phone = telHrefToNumber(href)
  const open = (event: MouseEvent) => {
    event.preventDefault()
    event.stopPropagation()
    openPhoneSheet(phone)
  }
  return (
    <>
      <a href={href} title={phone} aria-label={`电话号码 ${phone}`} onClick={open}>
        {children}
      </a>
      {phoneSheet}
    </>
  )
}
