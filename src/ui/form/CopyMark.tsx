import { Check, Copy } from 'lucide-react'

/** On a button that copies: a tick for as long as `useCopied` says so. */
export const CopyMark = ({ isCopied, size = 16 }: { isCopied: boolean; size?: number }) =>
  isCopied ? <Check size={size} aria-hidden /> : <Copy size={size} aria-hidden />
