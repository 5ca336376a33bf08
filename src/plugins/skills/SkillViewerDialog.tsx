/*
 * Shows one skill read-only in a dialog. For the user's own skill, the text is fetched with
 * `UserSkillsApi.preview` through a local-first query. `SkillTextStates` then chooses between
 * text, error and spinner, and `textToRead` prepares the text for Markdown. For an official skill
 * nothing is fetched: the dialog shows fields that came with the list item, and a fixed note.
 */
import type { SkillPickerItem } from '@/chat/skills/useSkillCatalogue'
import { messageOf } from '@/core/text/messageOf'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { MarkdownRenderer } from '@/markdown/MarkdownRenderer'
import { UserSkillsApi } from '@/services/UserSkillsApi'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/ui/overlays/Dialog'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { OFFICIAL_NOTE } from './officialNote'
import { isOwn } from './SkillCard'
import { textToRead } from './skillText'
import { SkillTextStates } from './SkillTextStates'

export function SkillViewerDialog({ skill, onClose }: { skill: SkillPickerItem; onClose: () => void }) {
  // Undefined for an official skill, which disables the query and selects the second layout below.
  const own = isOwn(skill) ? skill : undefined
  const { data, error, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery({
    key: ['skill-packs', 'text', { id: own?.id }],
    schema: 1,
    enabled: !!own,
    fetcher: () => UserSkillsApi.preview(own!.id),
  })
  // A loaded skill without content gives '', which `SkillTextStates` treats as loaded, whereas
  // undefined means that there is no text yet. The error is held back during a load, so a retry
  // shows the spinner instead of the old message.
  const text = {
    content: data && (data.content ?? ''),
    fault: isInitialLoading || isRefreshing ? undefined : messageOf(error, '加载技能内容失败'),
    retry: () => void refresh(),
  }
  // `open` is constant, so the dialog closes only when the parent stops rendering it in response
  // to `onClose`.
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent className="flex max-h-[85dvh] flex-col overflow-hidden">
        <DialogHeader>
          <DialogTitle className="flex items-center gap-2">
            <span className="truncate">{skill.name || '技能详情'}</span>
            {!own && <StatusBadge>官方</StatusBadge>}
          </DialogTitle>
          <DialogDescription className="line-clamp-2">{skill.description}</DialogDescription>
        </DialogHeader>
        <div className="min-h-0 overflow-y-auto text-sm">
          {own ? (
            <SkillTextStates text={text}>
              {(content) => <MarkdownRenderer content={textToRead(content)} />}
            </SkillTextStates>
          ) : (
            <>
              <dl className="grid grid-cols-[auto_1fr] gap-x-4 gap-y-2">
                <dt className="text-muted-foreground">适用场景</dt>
                <dd>{skill.whenToUse || '云任务中命中触发条件时自动参考'}</dd>
                <dt className="text-muted-foreground">版本</dt>
                <dd>v{skill.version}</dd>
              </dl>
              <p className="mt-4 text-xs text-muted-foreground">{OFFICIAL_NOTE}</p>
            </>
          )}
        </div>
      </DialogContent>
    </Dialog>
  )
}
