import { Check } from 'lucide-react'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { LegalLink } from './LegalLink'
import { PRIVACY_POLICY_URL, USER_AGREEMENT_URL } from './legalPages'

interface AgreementConsentProps {
  isGiven: boolean
  onChange: (isGiven: boolean) => void
}

export const AgreementConsent = ({ isGiven, onChange }: AgreementConsentProps) => (
  <div className="flex items-center justify-center gap-2.5 text-xs text-muted-foreground">
    <button
      type="button"
      aria-label="同意用户协议和隐私政策"
      aria-pressed={isGiven}
      onClick={() => onChange(!isGiven)}
      className={cn(
        TOUCH_AREA,
        'grid size-5 shrink-0 place-items-center rounded-[.375rem] border-[1.5px]',
        isGiven ? 'border-transparent bg-primary-soft text-primary' : 'border-input text-transparent',
      )}
    >
      <Check className="size-3.5" strokeWidth={2.75} />
    </button>
    <span>
      我已阅读并同意<LegalLink href={USER_AGREEMENT_URL}>用户协议</LegalLink>和
      <LegalLink href={PRIVACY_POLICY_URL}>隐私政策</LegalLink>
    </span>
  </div>
)
