import { useState } from 'react'
import { readWholeNumber } from '@/core/text/readNumber'
import type { DiskOptions } from '@/services/ProjectsApi'
import { cn } from '@/ui/cn'
import { NumberField } from '@/ui/form/NumberField'
import {
  depositForSize,
  diskRangeOf,
  estimateDepositCredits,
  formatAvailableCredits,
  retentionDaysOf,
} from './diskTexts'

interface DiskSizePickerProps {
  options: DiskOptions
  label?: string
  value: number | undefined
  onChange: (sizeGb: number | undefined) => void
  /** The smallest size that can be chosen: an existing disk can only be expanded. */
  leastGb?: number
  hasSummary?: boolean
}

/**
 * Offers fixed sizes and a custom one. A size can also be chosen if the user's credits don't suffice: a warning is
 * shown, and the server decides.
 */
export function DiskSizePicker(props: DiskSizePickerProps) {
  const { options, label = '磁盘规格', value, onChange, leastGb, hasSummary } = props
  const [text, setText] = useState('')
  const [isCustom, setIsCustom] = useState(false)
  const [least, most] = diskRangeOf(options, leastGb)
  const { balance = 0 } = options
  const isWrong = isCustom && value === undefined
  return (
    <div role="group" aria-label={label}>
      <p className="pb-1.5 text-sm">{label}</p>
      <div className="grid grid-cols-3 gap-2">
        {options.tiers
          ?.filter(({ sizeGb }) => sizeGb >= least)
          .map(({ sizeGb, depositCredits }) => {
            const isChosen = !isCustom && sizeGb === value
            return (
              <button
                key={sizeGb}
                type="button"
                aria-label={`${sizeGb}GB 磁盘，预扣押金 ${depositCredits} 积分`}
                aria-pressed={isChosen}
                onClick={() => {
                  setIsCustom(false)
                  setText('')
                  onChange(sizeGb)
                }}
                className={cn(
                  'ui-control grid justify-items-center rounded-control border py-2 tabular-nums',
                  isChosen ? 'border-primary-line bg-primary-soft' : 'border-transparent bg-fill hover:bg-fill-hover',
                )}
              >
                <span className="font-semibold">{sizeGb}GB</span>
                <span
                  className={cn(
                    'text-xs',
                    balance < depositCredits && !isChosen ? 'text-warning' : 'text-muted-foreground',
                  )}
                >
                  押金 {depositCredits}
                </span>
              </button>
            )
          })}
      </div>
      <label className="block pt-3">
        <span className="block pb-1.5 text-xs text-muted-foreground">
          自定义规格（{least}~{most}GB 整数）
        </span>
        <span className="flex items-center gap-2 text-sm">
          <NumberField
            // `BottomSheet` focuses its first field with the slot "input". This field has another slot, because
            // focusing it deselects the chosen size.
            data-slot="custom-size"
            aria-label="自定义磁盘大小（GB）"
            aria-invalid={isWrong}
            placeholder={`如 ${least}`}
            value={text}
            onFocus={() => setIsCustom(true)}
            onChange={(typed) => {
              setIsCustom(true)
              setText(typed)
              onChange(readWholeNumber(typed, least, most))
            }}
          />
          GB
        </span>
      </label>
      {isWrong && (
        <p className="pt-1 text-xs text-destructive">
          请输入 {least}~{most} 之间的整数
        </p>
      )}
      {hasSummary && <DepositSummary options={options} sizeGb={value} isCustom={isCustom} />}
    </div>
  )
}

interface DepositSummaryProps {
  options: DiskOptions
  sizeGb: number | undefined
  isCustom: boolean
}

function DepositSummary({ options, sizeGb, isCustom }: DepositSummaryProps) {
  const { balance = 0, creditsPerGbHour } = options
  const days = retentionDaysOf(options)
  const available = formatAvailableCredits(balance)
  if (!sizeGb) return <p className="pt-2 text-xs text-muted-foreground">{available}</p>
  const isOffered = !isCustom && options.tiers?.some((tier) => tier.sizeGb === sizeGb)
  const deposit = isOffered ? depositForSize(options, sizeGb) : estimateDepositCredits(sizeGb, creditsPerGbHour, days)
  return (
    <>
      <p className="pt-2 text-xs text-muted-foreground tabular-nums">
        {isOffered ? '预扣押金' : '预计押金'} {deposit} 积分 / {days} 天 · {available}
      </p>
      {balance < deposit && (
        <p role="status" className="pt-1 text-xs text-warning tabular-nums">
          积分不足：需预扣 {deposit} 积分，当前可用 {Math.max(balance, 0)} 积分
        </p>
      )}
    </>
  )
}
