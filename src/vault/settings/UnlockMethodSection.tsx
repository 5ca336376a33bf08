import { Grip, RectangleEllipsis } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { Spinner } from '@/ui/page/Spinner'
import { PatternLock } from '../entry/PatternLock'
import { PIN_LENGTH, PinKeypad } from '../entry/PinKeypad'
import type { VaultStatus } from '../session/VaultStatus'
import { useNewSecret } from './useNewSecret'

interface UnlockMethodSectionProps {
  status: VaultStatus
  hasError: boolean
  onError: (text?: string) => void
}

export function UnlockMethodSection({ status, hasError, onError }: UnlockMethodSectionProps) {
  const hasPin = status.methods.includes('passcode')
  const hasPattern = !hasPin && status.methods.includes('pattern')
  const secret = useNewSecret(hasPin ? 'pin' : hasPattern ? 'pattern' : undefined, onError)
  const { kind, isSaving } = secret
  const current = hasPin ? '数字密码' : hasPattern ? '图形密码' : '未设置（使用登录密码）'
  const choice = (choosable: 'pin' | 'pattern', icon: ReactNode, isSet: boolean, name: string) => (
    <Button
      variant="secondary"
      aria-pressed={kind === choosable}
      disabled={isSaving}
      onClick={() => secret.choose(choosable)}
      className={cn(
        'h-auto min-h-control min-w-0 border border-transparent px-2 py-1.5 whitespace-normal md:h-26 md:flex-col md:gap-3 md:[&_svg]:size-6',
        kind === choosable && 'border-primary-line bg-primary-soft',
      )}
    >
      {icon}
      {/* With a large font, the label breaks between the two words, and not within one of them. */}
      <span className="break-keep">
        {isSet ? '修改' : '设置'}
        <wbr />
        {name}
      </span>
    </Button>
  )
  return (
    <Surface
      as="section"
      className={cn('rounded-card px-4 pt-4 pb-5 md:p-5', kind && 'md:grid md:grid-cols-[minmax(0,1fr)_auto] md:gap-7')}
    >
      <div>
        <div className="flex flex-wrap items-baseline justify-between gap-x-3">
          <h2 className="font-semibold">解锁方式</h2>
          <span className="text-xs text-muted-foreground">当前：{current}</span>
        </div>
        <p className="mt-1 text-xs text-pretty wrap-anywhere break-keep text-muted-foreground">
          两种方式二选一，切换设置后另一种自动失效。未设置时可用登录密码进入。
        </p>
        <div className="mt-4 grid grid-cols-2 gap-2">
          {choice('pin', <RectangleEllipsis className="size-4" />, hasPin, '数字密码')}
          {choice('pattern', <Grip className="size-4" />, hasPattern, '图形密码')}
        </div>
      </div>
      {kind && <NewSecret secret={secret} hasError={hasError} />}
    </Surface>
  )
}

function NewSecret({ secret, hasError }: { secret: ReturnType<typeof useNewSecret>; hasError: boolean }) {
  const { kind, typed, step, isConfirming, isSaving } = secret
  const again = isConfirming && (
    <Button variant="secondary" size="sm" disabled={isSaving} onClick={secret.restart}>
      {kind === 'pin' ? '重新输入' : '重新绘制'}
    </Button>
  )
  const column = 'grid justify-items-center gap-4 pt-5 text-center md:border-l md:pt-0 md:pl-7'
  if (kind === 'pattern')
    return (
      <div className={column}>
        <h3 className="text-sm font-semibold">
          {isConfirming ? '请再次绘制相同图案以确认' : '至少连接 4 个点，完成后松手'}
        </h3>
        <PatternLock key={step} hasError={hasError} disabled={isSaving} onComplete={secret.drawPattern} />
        {isSaving && <Saving />}
        {again}
      </div>
    )
  return (
    <div className={column}>
      <h3 className="text-sm font-semibold">{isConfirming ? '请再次输入以确认' : `设置 ${PIN_LENGTH} 位数字密码`}</h3>
      <PinKeypad value={typed} disabled={isSaving} onChange={secret.typePin} />
      {isSaving ? (
        <Saving />
      ) : (
        <p className="text-xs text-muted-foreground">
          {isConfirming ? `再次输满 ${PIN_LENGTH} 位自动保存` : `输满 ${PIN_LENGTH} 位后继续确认`}
        </p>
      )}
      {again}
    </div>
  )
}

const Saving = () => (
  <p className="flex items-center gap-2 text-xs text-muted-foreground">
    <Spinner className="size-4" label="正在保存" />
    正在保存...
  </p>
)
