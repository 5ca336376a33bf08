import { useState } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import type { SkillRecord } from '@/services/SkillsApi'
import { SettingsFrame } from '@/settings/SettingsFrame'
import { Button } from '@/ui/form/Button'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { Card } from '@/ui/page/Card'
import { Spinner } from '@/ui/page/Spinner'
import { SkillIntroDialog } from './SkillIntroDialog'
import { SkillTree } from './SkillTree'
import { useSkills } from './useSkills'

export function SkillsPage() {
  const { skills, currentGrowth, loaded, failed, refresh } = useSkills()
  const isOnline = useOnlineStatus()
  const [selected, setSelected] = useState<SkillRecord>()
  const hasList = loaded || skills.length > 0
  return (
    <SettingsFrame title="技能">
      <Card className="grid grid-cols-[1fr_auto] items-end gap-x-4 p-5 tabular-nums">
        <p>
          已解锁{' '}
          <span className="text-2xl font-semibold">
            {hasList ? skills.filter(({ unlocked }) => unlocked).length : '—'}
          </span>{' '}
          / {hasList ? skills.length : '—'} 个技能
        </p>
        <p className="text-right">
          <span className="block text-xs text-muted-foreground">当前成长值</span>
          <span className="text-base font-semibold">{hasList ? currentGrowth : '—'}</span>
        </p>
        <p className="col-span-2 pt-3 text-xs text-muted-foreground">
          完成系统任务积累成长值，成长值达标即自动解锁技能。
        </p>
      </Card>
      {!isOnline && skills.length > 0 && (
        <CachedContentNotice description="当前离线，显示的是上次缓存的技能与解锁进度" />
      )}
      {hasList && <SkillTree skills={skills} onOpenIntro={setSelected} />}
      {!hasList && !isOnline && (
        <OfflineEmptyState
          title="暂无离线内容"
          description="当前离线，技能列表还没有缓存；联网后打开过一次，断网也能查看"
          className="my-auto"
        />
      )}
      {!hasList && isOnline && (
        <div className="m-auto grid justify-items-center gap-3 text-sm text-muted-foreground">
          {failed ? (
            <>
              技能列表加载失败，请稍后重试
              <Button variant="outline" onClick={() => void refresh()}>
                重试
              </Button>
            </>
          ) : (
            <>
              <Spinner />
              加载中…
            </>
          )}
        </div>
      )}
      <SkillIntroDialog open={!!selected} skill={selected} onClose={() => setSelected(undefined)} />
    </SettingsFrame>
  )
}
