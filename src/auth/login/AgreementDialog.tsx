import { useEffect, useEffectEvent, useRef } from 'react'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { Dialog, DialogContent, DialogTitle } from '@/ui/overlays/Dialog'
import { useSheetPresentation } from '@/ui/overlays/sheetPresentation'
import { LegalLink } from './LegalLink'
import { PRIVACY_POLICY_URL, USER_AGREEMENT_URL } from './legalPages'

const TITLE = '用户协议与隐私政策'

interface AgreementDialogProps {
  isOpen: boolean
  onCancel: () => void
  onAgree: () => void
}

/** Asks for the consent that a sign-in needs, if the user hasn't given it yet. */
export function AgreementDialog({ isOpen, onCancel, onAgree }: AgreementDialogProps) {
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || event.repeat) return
    if (event.key === 'Escape') onCancel()
    const isOnControl = event.target instanceof Element && event.target.closest('button, a')
    if (event.key !== 'Enter' || isOnControl) return
    event.preventDefault()
    onAgree()
  })
  useEffect(() => {
    if (!isOpen) return undefined
    const listen = (event: KeyboardEvent) => handleKey(event)
    document.addEventListener('keydown', listen)
    return () => document.removeEventListener('keydown', listen)
  }, [isOpen])

  const agree = useRef<HTMLButtonElement>(null)
  const isWide = useSheetPresentation() === 'drawer'
  const question = (
    <p className="text-sm text-muted-foreground">
      请您仔细阅读并同意<LegalLink href={USER_AGREEMENT_URL}>《用户协议》</LegalLink>和
      <LegalLink href={PRIVACY_POLICY_URL}>《隐私政策》</LegalLink>，我们将严格保护您的个人信息安全。
    </p>
  )
  const buttons = (
    <>
      <Button variant="outline" className="flex-1" onClick={onCancel}>
        取消
      </Button>
      <Button
        ref={agree}
        className="flex-1"
        onClick={onAgree}
        // The Enter key that has started the sign-in may still be held down. It must not press this button, too.
        onKeyDown={(event) => event.repeat && event.preventDefault()}
      >
        同意并继续
      </Button>
    </>
  )

  // In a wide window, a drawer would open at the edge, far away from the sign-in card.
  if (isWide)
    return (
      <Dialog open={isOpen} onOpenChange={(isStillOpen) => isStillOpen || onCancel()}>
        <DialogContent
          aria-describedby={undefined}
          showCloseButton={false}
          className="sm:max-w-100"
          // With this focus, Enter continues the sign-in.
          onOpenAutoFocus={(event) => {
            event.preventDefault()
            agree.current?.focus()
          }}
        >
          <DialogTitle>{TITLE}</DialogTitle>
          {question}
          <div className="mt-2 flex gap-3">{buttons}</div>
        </DialogContent>
      </Dialog>
    )
  return (
    <BottomSheet open={isOpen} onClose={onCancel} title={TITLE} ariaLabel={TITLE} footer={buttons}>
      {question}
    </BottomSheet>
  )
}
