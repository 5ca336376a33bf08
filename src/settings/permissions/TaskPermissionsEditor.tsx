import { Minus, Plus } from 'lucide-react'
import { Switch } from '@/ui/form/Switch'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import {
  egressBytes,
  egressLimitToMb,
  estimateEgressCredits,
  formatEgressLimitMb,
  MAX_EGRESS_MB,
  MIN_EGRESS_MB,
  normalizeEgressLimitBytes,
  PRIVACY_SCOPES,
  type JobPermissions,
} from './jobPermissions'

const PRESETS_MB = [100, 200, 500, 1024, 2048]
const STEP_MB = 50
const SCOPES_HEADING = '隐私数据范围'
const SCOPES_NOTE = '只对本次任务生效；关闭的数据域不会写入任务上下文，也不会下发给沙箱。'

interface TaskPermissionsEditorProps {
  value: JobPermissions
  /** Called with a complete new record. */
  onChange: (value: JobPermissions) => void
  disabled?: boolean
  isOnSheet?: boolean
}

export function TaskPermissionsEditor({ value, onChange, disabled = false, isOnSheet }: TaskPermissionsEditorProps) {
  const isOpen = value.egressMode === 'open'
  return (
    <>
      <ListGroup isPlain={isOnSheet}>
        <ListRow
          title="允许访问公网"
          description="关闭后只能使用本地素材与模型能力，不能查资料、下载素材或访问外部网页；登录任务会自动放开。"
          control={
            <Switch
              aria-label="允许访问公网"
              checked={isOpen}
              disabled={disabled}
              onCheckedChange={(open) => onChange({ ...value, egressMode: open ? 'open' : 'none' })}
            />
          }
        />
        {isOpen && (
          <EgressLimitStepper
            value={value.egressLimitBytes}
            disabled={disabled}
            onChange={(egressLimitBytes) => onChange({ ...value, egressLimitBytes })}
          />
        )}
      </ListGroup>
      {isOnSheet && (
        <header className="border-t border-border pt-5 wrap-anywhere break-keep">
          <h3 className="font-semibold">{SCOPES_HEADING}</h3>
          <p className="text-xs text-muted-foreground">{SCOPES_NOTE}</p>
        </header>
      )}
      <ListGroup
        isPlain={isOnSheet}
        heading={isOnSheet ? undefined : SCOPES_HEADING}
        note={isOnSheet ? undefined : SCOPES_NOTE}
      >
        {PRIVACY_SCOPES.map(({ key, label, hint }) => (
          <ListRow
            key={key}
            title={label}
            description={hint}
            control={
              <Switch
                aria-label={label}
                checked={value.privacy[key] !== false}
                disabled={disabled}
                onCheckedChange={(isAllowed) => onChange({ ...value, privacy: { ...value.privacy, [key]: isAllowed } })}
              />
            }
          />
        ))}
      </ListGroup>
    </>
  )
}

interface EgressLimitStepperProps {
  /** In bytes. */
  value: number
  onChange: (bytes: number) => void
  disabled: boolean
}

function EgressLimitStepper({ value, onChange, disabled }: EgressLimitStepperProps) {
  const mb = egressLimitToMb(value)
  const credits = estimateEgressCredits(normalizeEgressLimitBytes(value))
  return (
    <div className="relative px-4 py-3 before:absolute before:top-0 before:right-0 before:left-4 before:h-px before:bg-border md:text-sm">
      <div className="flex items-center gap-1">
        <span className="grow">单任务出网上限</span>
        <HeaderIconButton
          ariaLabel="减少出网上限"
          className="bg-fill hover:bg-fill-hover"
          disabled={disabled || mb <= MIN_EGRESS_MB}
          onClick={() => onChange(egressBytes(mb - STEP_MB))}
        >
          <Minus />
        </HeaderIconButton>
        <span className="min-w-18 text-center font-semibold tabular-nums">{formatEgressLimitMb(mb)}</span>
        <HeaderIconButton
          ariaLabel="增加出网上限"
          className="bg-fill hover:bg-fill-hover"
          disabled={disabled || mb >= MAX_EGRESS_MB}
          onClick={() => onChange(egressBytes(mb + STEP_MB))}
        >
          <Plus />
        </HeaderIconButton>
      </div>
      <div className="mt-2.5 flex flex-wrap gap-2">
        {PRESETS_MB.map((preset) => (
          <ChoiceChip
            key={preset}
            isChosen={preset === mb}
            disabled={disabled}
            onClick={() => onChange(egressBytes(preset))}
            className="grow justify-center px-1.5 tabular-nums"
          >
            {formatEgressLimitMb(preset)}
          </ChoiceChip>
        ))}
      </div>
      <p className="mt-2.5 text-xs text-muted-foreground">
        超过上限会自动断开公网，任务继续离线完成；出网流量按积分计入，这个上限最多约 {credits} 积分。
      </p>
    </div>
  )
}
