import { Check, CheckCheck, CircleX, Clock, type LucideIcon } from 'lucide-react'
import type { JobSteering } from '@/chat/engine/types'

interface SteeringState {
  text: string
  tone: string
  icon: LucideIcon
}

export function describeSteering({ status, appliedStep, error }: JobSteering): SteeringState {
  switch (status) {
    case 'expired':
    case 'rejected':
      return {
        text: error?.includes('转入下一轮') ? '已转入下一轮' : '未接收',
        tone: 'text-destructive',
        icon: CircleX,
      }
    case 'applied': {
      const text = appliedStep ? `已接收 · 第 ${appliedStep} 步生效` : '已接收 · 已生效'
      return { text, tone: 'text-success', icon: CheckCheck }
    }
    case 'pending':
      return { text: '待接收', tone: 'text-muted-foreground', icon: Clock }
    default:
      return { text: '已接收 · 处理中', tone: 'text-success', icon: Check }
  }
}

export function JobSteeringStatus({ steering }: { steering: JobSteering }) {
  const { text, tone, icon: Icon } = describeSteering(steering)
  return (
    <p className={`flex items-center gap-1 self-end text-xs ${tone}`}>
      <Icon size={14} aria-hidden />
      {text}
    </p>
  )
}
