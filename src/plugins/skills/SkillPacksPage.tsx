import { Plus } from 'lucide-react'
import { useRef, useState } from 'react'
import { launchAssistantPrompt } from '@/chat/screen/promptSheet/assistantLaunch'
import { fetchSkills, type SkillPickerItem } from '@/chat/skills/useSkillCatalogue'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import type { UserSkill } from '@/services/UserSkillsApi'
import { PageVisitMarker } from '@/shell/navigation/PageVisitMarker'
import { Button } from '@/ui/form/Button'
import { VelmorineSkill } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { SegmentTabs } from '@/ui/page/SegmentTabs'
import { useSwipePanelsRef } from '@/ui/page/useSwipePanels'
import { PluginFrame } from '../core/PluginFrame'
import { useRefreshFailureToast } from '../core/useRefreshFailureToast'
import { OFFICIAL_NOTE } from './officialNote'
import { SkillCard } from './SkillCard'
import { SkillEditorSheet } from './SkillEditorSheet'
import { SkillViewerDialog } from './SkillViewerDialog'

const TABS = [
  { id: 'mine', label: '我的技能', source: 'user' },
  { id: 'official', label: '官方技能', source: 'official' },
] as const

const CREATE_PROMPT =
  '帮我创建一个技能：请先问我这个流程是做什么的、在什么场景触发，再按 SKILL.md 格式整理并保存成我的技能。'

const createSkill = () => launchAssistantPrompt(CREATE_PROMPT)

/** "我的技能": instructions that the assistant follows in cloud tasks. */
export function SkillPacksPage() {
  const query = useLocalFirstQuery({
    key: ['skill-packs', 'list'],
    schema: 1,
    fetcher: fetchSkills,
  })
  useRefreshFailureToast(query, { log: 'SkillPacks', failed: '刷新技能列表失败，请稍后重试' })
  const [tab, setTab] = useState(0)
  const [viewed, setViewed] = useState<SkillPickerItem>()
  const [edited, setEdited] = useState<UserSkill>()
  const content = useRef<HTMLDivElement>(null)
  const show = (index: number) => {
    setTab(index)
    content.current?.scrollTo({ top: 0 })
  }
  const swipeRef = useSwipePanelsRef({ index: tab, count: TABS.length, onIndexChange: show })
  const listOf = (source: SkillPickerItem['source']) => (query.data ?? []).filter((skill) => skill.source === source)
  const { id, source } = TABS[tab]!
  const skills = listOf(source)
  const cards = skills.map((skill) => (
    <SkillCard key={skill.slug} skill={skill} onView={() => setViewed(skill)} onEdit={setEdited} />
  ))
  const panel = (
    <div ref={swipeRef} className="flex grow flex-col gap-stack">
      <PageVisitMarker pageKey={`/p/skill-packs:${id}`} />
      {id === 'official' ? (
        <>
          <p className="text-xs text-muted-foreground">{OFFICIAL_NOTE}</p>
          {cards.length ? cards : <EmptyState icon={VelmorineSkill} title="官方技能正在准备中，稍后再来看看。" />}
        </>
      ) : cards.length ? (
        <>
          {cards}
          <Button size="lg" onClick={createSkill}>
            创建你的技能
          </Button>
          <CreateInChatHint />
        </>
      ) : (
        <NoOwnSkills />
      )}
    </div>
  )

  return (
    <PluginFrame
      title="我的技能"
      fallback="/profile"
      contentRef={content}
      intro="给助理的可复用工作方法；云任务会自动加载已启用的技能。"
      actions={
        <HeaderIconButton ariaLabel="创建你的技能" onClick={createSkill}>
          <Plus />
        </HeaderIconButton>
      }
      tabs={
        query.data && (
          <SegmentTabs
            ariaLabel="技能分类"
            activeId={id}
            onChange={(next) => show(TABS.findIndex((each) => each.id === next))}
            items={TABS.map((each) => ({ id: each.id, label: each.label, count: listOf(each.source).length }))}
          />
        )
      }
    >
      <ListStates query={query} failed="加载我的技能失败" empty={panel}>
        {() => panel}
      </ListStates>
      {viewed && <SkillViewerDialog skill={viewed} onClose={() => setViewed(undefined)} />}
      {edited && <SkillEditorSheet skill={edited} onClose={() => setEdited(undefined)} />}
    </PluginFrame>
  )
}

const CreateInChatHint = () => (
  <p className="text-center text-xs text-muted-foreground">也可以直接在对话里说：把刚才这套流程存成我的技能</p>
)

const NoOwnSkills = () => (
  <>
    <EmptyState
      icon={VelmorineSkill}
      title="还没有自己的技能"
      hint="和助理聊一遍你的流程，让它整理成 SKILL.md 格式的技能；之后每个云任务都会自动加载。"
      action={<Button onClick={createSkill}>创建你的技能</Button>}
      className="rounded-card border border-dashed border-input"
    />
    <CreateInChatHint />
  </>
)
