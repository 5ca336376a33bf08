import { MessageCircle, Sparkles } from 'lucide-react'
import { useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { twoDigits } from '@/core/text/twoDigits'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { SettingsFrame } from '../SettingsFrame'
import { cardCategories } from './cardCategories'
import { CardSpecimen } from './CardSpecimen'
import { CategoryShortcuts } from './CategoryShortcuts'
import { categoryElementId } from './useActiveCategory'

/** A gallery of all cards that the chat can show, with sample data. The cards can't be operated. */
export function MessageCardsPage() {
  const [categories] = useState(cardCategories)
  const kinds = categories.reduce((sum, { specimens }) => sum + specimens.length, 0)
  return (
    <SettingsFrame title="消息卡片图鉴">
      <Surface as="section" variant="raised" className="flex flex-col gap-3 rounded-panel p-5">
        <p className="flex items-center gap-1.5 text-xs text-primary">
          <Sparkles size={16} aria-hidden />
          消息卡片图鉴
        </p>
        <h2 className="text-2xl font-semibold">
          聊一句，
          <br className="md:hidden" />
          答案会变成一张卡片
        </h2>
        <p className="text-sm text-muted-foreground">
          除了文字、图片和视频消息，岚汐记会把 AI 的结果直接做成能看、能点的卡片：
          日记、目标、待办、网页、音乐、云任务进度……这里按用途分成 {categories.length}{' '}
          类，全部用聊天里同一套真实组件渲染。
        </p>
        <ul className="flex flex-wrap gap-2 text-sm">
          <Figure value={kinds} unit="种" label="消息卡片" />
          <Figure value={categories.length} unit="类" label="使用场景" />
          <Figure value={100} unit="%" label="真实组件渲染" />
        </ul>
        <p className="text-xs text-muted-foreground">
          以下卡片均为示例数据，只读展示，不会触发真实操作；实际样式与交互以聊天里的为准。
        </p>
      </Surface>
      <CategoryShortcuts categories={categories} />
      {categories.map(({ id, title, subtitle, icon: Icon, specimens }, at) => (
        <section
          key={id}
          id={categoryElementId(id)}
          aria-labelledby={`${categoryElementId(id)}-title`}
          className="flex scroll-mt-16 flex-col gap-5 pb-4"
        >
          <header className="flex items-center gap-3">
            <span className="grid size-10 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile)">
              <Icon size={20} />
            </span>
            <div className="min-w-0">
              <h2 id={`${categoryElementId(id)}-title`} className="font-semibold">
                <span className="mr-2 text-muted-foreground tabular-nums">{twoDigits(at + 1)}</span>
                {title}
                <span className="ml-2 text-xs font-normal text-muted-foreground">{specimens.length} 种卡片</span>
              </h2>
              <p className="text-xs text-muted-foreground">{subtitle}</p>
            </div>
          </header>
          <div className="grid items-start gap-8 md:grid-cols-2 md:gap-6">
            {specimens.map((specimen, position) => (
              <CardSpecimen key={specimen.card.type} specimen={specimen} position={position + 1} />
            ))}
          </div>
        </section>
      ))}
      <section className="flex flex-col items-center gap-2 rounded-panel border border-dashed border-input p-6 text-center">
        <h2 className="font-semibold">想看看它们怎么被聊出来？</h2>
        <p className="text-sm text-muted-foreground">
          回到聊天，说一句「帮我整理今天的日记」或「推荐一段睡前冥想」试试。
        </p>
        <Button className="mt-2" onClick={() => appRouter.push('/')}>
          <MessageCircle size={16} aria-hidden />
          去聊天试试
        </Button>
      </section>
    </SettingsFrame>
  )
}

const Figure = ({ value, unit, label }: { value: number; unit: string; label: string }) => (
  <li className="rounded-full bg-fill px-3 py-1">
    <b className="font-semibold tabular-nums">{value}</b> {unit}
    <span className="ml-1.5 text-muted-foreground">{label}</span>
  </li>
)
