import { ArrowLeft, Check } from 'lucide-react'
import { useEffect, useRef, type FormEvent, type ReactNode } from 'react'
import { ONBOARDING_STEP_LABELS, useOnboardingStore } from '@/shell/launch/onboardingStore'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { EveningHills } from './EveningHills'
import type { useOnboardingFlow } from './useOnboardingFlow'

interface StepFrameProps {
  flow: ReturnType<typeof useOnboardingFlow>
  title: string
  backLabel: string
  /** A preview of what the form changes. */
  aside: ReactNode
  submitLabel: string
  skipLabel: string
  onSkip: () => void
  children: ReactNode
}

export function StepFrame({ flow, title, backLabel, aside, submitLabel, skipLabel, onSkip, children }: StepFrameProps) {
  const { step, isSaving, error } = flow
  useFocusAfterSaving(isSaving)
  const themeDraft = useOnboardingStore((store) => store.userPreferences.themeDraft)
  const frame = useRef<HTMLElement>(null)
  const heading = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    if (frame.current) frame.current.scrollTop = 0
    heading.current?.focus({ preventScroll: true })
  }, [step])

  const submit = (event: FormEvent) => {
    event.preventDefault()
    void flow.submit()
  }

  return (
    <main
      ref={frame}
      data-step={step}
      data-palette-preview={themeDraft}
      className="h-dvh overflow-y-auto bg-background pt-safe-top pb-safe-bottom"
    >
      <EveningHills />
      <div className="relative mx-auto w-full max-w-[64rem] px-gutter pb-6">
        <div className="flex h-header items-center justify-between">
          <HeaderIconButton
            ariaLabel={backLabel}
            disabled={isSaving}
            onClick={() => flow.goTo(step - 1)}
            className="-ml-2"
          >
            <ArrowLeft />
          </HeaderIconButton>
          <Button
            variant="ghost"
            size="sm"
            disabled={isSaving}
            onClick={flow.finish}
            className="-mr-3 text-muted-foreground"
          >
            先逛逛
          </Button>
        </div>
        <Progress step={step} />
        <div className="mt-6 grid gap-5 tablet:mx-auto tablet:max-w-120 desktop:mt-14 desktop:max-w-none desktop:grid-cols-[1fr_27rem] desktop:gap-x-16">
          <div className="flex flex-col gap-5 desktop:gap-9">
            <h1 ref={heading} tabIndex={-1} className="text-2xl font-semibold outline-none desktop:text-3xl">
              {title}
            </h1>
            {aside}
          </div>
          <Surface
            as="form"
            aria-label={ONBOARDING_STEP_LABELS[step]}
            aria-busy={isSaving}
            onSubmit={submit}
            className="rounded-card p-card tablet:p-6"
          >
            <fieldset disabled={isSaving} className="grid min-w-0 gap-5">
              {children}
            </fieldset>
            {error && (
              <p role="alert" className="mt-4 text-sm text-destructive">
                {error}
              </p>
            )}
            {/* The key gives each step new buttons. Otherwise a double click would also press a button of the next
                step, in the same place. */}
            <div key={step} className="mt-6 flex gap-2">
              <Button variant="secondary" disabled={isSaving} onClick={onSkip}>
                {skipLabel}
              </Button>
              <Button type="submit" busy={isSaving} className="grow">
                {isSaving ? '正在保存…' : submitLabel}
              </Button>
            </div>
          </Surface>
        </div>
      </div>
    </main>
  )
}

const Progress = ({ step }: { step: number }) => (
  <ol aria-label="新手引导进度" className="grid grid-cols-2 gap-3">
    {ONBOARDING_STEP_LABELS.map((label, index) => (
      <li
        key={label}
        aria-current={index === step ? 'step' : undefined}
        className={cn(
          'flex items-center gap-1.5 border-t-[3px] pt-2 text-xs',
          index <= step ? 'border-primary' : 'border-fill-hover',
          index === step ? 'font-semibold' : 'text-muted-foreground',
        )}
      >
        {index < step ? (
          <Check size={14} aria-label="已完成" />
        ) : (
          <span className="tabular-nums">{`0${index + 1}`}</span>
        )}
        {label}
      </li>
    ))}
  </ol>
)
