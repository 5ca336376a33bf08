import { Check, Copy } from 'lucide-react'

/** The icon of a copy button: a tick shortly after copying, see `useCopied`. */
export const CopyIcon = ({ isCopied, size = 16 }: { isCopied: boolean; size?: number }) =>
  isCopied ? <Check size={size} aria-hidden /> : <Copy size={size} aria-hidden />
