import { Check, Film } from 'lucide-react'
import { useState } from 'react'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { MG_ASPECTS, MG_TEMPLATES, mgTemplateOf, type MgSkillConfig } from './mgAnimation'

interface MgTemplateSheetProps {
  open: boolean
  onClose: () => void
  initial: MgSkillConfig | undefined
  onConfirm: (config: MgSkillConfig) => void
}

export const MgTemplateSheet = ({ open, ...props }: MgTemplateSheetProps) => open && <OpenSheet {...props} />

const HEADING = 'pb-2 text-xs text-muted-foreground'
const CHOICE =
  'ui-control flex items-center gap-3 rounded-control border border-transparent bg-fill px-3 py-2.5 text-left hover:bg-fill-hover aria-pressed:border-primary-line aria-pressed:bg-primary-soft'

function OpenSheet({ onClose, initial, onConfirm }: Omit<MgTemplateSheetProps, 'open'>) {
  const [templateId, setTemplateId] = useState(() => mgTemplateOf(initial?.templateId).id)
  const [title, setTitle] = useState(initial?.title ?? '')
  const [aspect, setAspect] = useState(() => initial?.aspect ?? mgTemplateOf(undefined).aspect)
  const template = mgTemplateOf(templateId)
  return (
    <BottomSheet
      open
      onClose={onClose}
      title="MG 动画"
      subtitle="选择模板并设置片头，任务会按模板结构组织素材并渲染成片。"
      contentClassName="grid content-start gap-section pt-3"
      footer={
        <>
          <Button variant="outline" onClick={onClose}>
            取消
          </Button>
          <Button className="grow" onClick={() => onConfirm({ templateId, title: title.trim(), aspect })}>
            使用该模板
          </Button>
        </>
      }
    >
      <section aria-label="选择模板">
        <h3 className={HEADING}>选择模板</h3>
        <div className="grid gap-2">
          {MG_TEMPLATES.map((each) => {
            const isChosen = each.id === templateId
            const Icon = isChosen ? Check : Film
            return (
              <button
                key={each.id}
                type="button"
                aria-pressed={isChosen}
                onClick={() => {
                  setTemplateId(each.id)
                  setAspect(each.aspect)
                }}
                className={CHOICE}
              >
                <Icon size={20} strokeWidth={1.75} aria-hidden className={cn('shrink-0', isChosen && 'text-primary')} />
                <span className="min-w-0">
                  <span className="flex items-center gap-2">
                    {each.name}
                    <span className="text-xs text-muted-foreground tabular-nums">{each.aspect}</span>
                  </span>
                  <span className="block text-xs text-muted-foreground">{each.tagline}</span>
                </span>
              </button>
            )
          })}
        </div>
      </section>
      <section>
        <label className="block">
          <span className={cn(HEADING, 'block')}>片头标题</span>
          <Input
            value={title}
            maxLength={40}
            placeholder={`默认：${template.name}`}
            onChange={({ target }) => setTitle(target.value)}
          />
        </label>
        <p className="pt-2 text-xs text-muted-foreground">
          留空则用模板默认标题；字幕由任务根据你的需求与素材自动生成。
        </p>
      </section>
      <section aria-label="画幅">
        <h3 className={HEADING}>画幅</h3>
        <div className="grid grid-cols-2 gap-2">
          {MG_ASPECTS.map(({ value, label, hint }) => (
            <button
              key={value}
              type="button"
              aria-pressed={aspect === value}
              onClick={() => setAspect(value)}
              className={CHOICE}
            >
              <span>
                {label}
                <span className="block text-xs text-muted-foreground">{hint}</span>
              </span>
            </button>
          ))}
        </div>
      </section>
      <p className="text-xs text-muted-foreground">
        当前模板每镜约 {template.secondsPerShot}s，成片时长取决于素材数量；渲染入口是 Remotion 合成{' '}
        <code>MGImageStory</code>。
      </p>
    </BottomSheet>
  )
}
