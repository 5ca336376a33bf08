import { MapPin } from 'lucide-react'
import { useEffect, useId } from 'react'
import { toast } from 'sonner'
import { useAuth } from '@/auth/useAuth'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import type { GraphUserInfo } from '@/services/GraphApi'
import { Input } from '@/ui/form/Input'
import { Label } from '@/ui/form/Label'
import { Textarea } from '@/ui/form/Textarea'
import { VelmorineConstellation } from '@/ui/icons/brandIcons'
import { Select } from '@/ui/menus/Select'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { Card } from '@/ui/page/Card'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { Skeleton } from '@/ui/page/Skeleton'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { SettingsFrame } from '../SettingsFrame'
import { editUserInfo, restoreUserInfo, saveUserInfo, userInfoQuery, useUserInfoEdits } from './userInfoEdits'
import { UsernameField } from './UsernameField'

const GENDERS = [
  { value: 'male', label: '男' },
  { value: 'female', label: '女' },
  { value: 'other', label: '其他' },
  { value: 'prefer_not_to_say', label: '不愿透露' },
]

/** The birthday as YYYY-MM-DD. In older accounts it is stored as a timestamp in UTC. */
const birthdayOf = ({ birthday = '' }: GraphUserInfo): string =>
  birthday?.length > 10 ? new Date(birthday).toISOString().slice(0, 10) : (birthday ?? '')

/** The user's personal information, which the assistant also uses. */
export function ProfileInfoPage() {
  const { user } = useAuth()
  const { data, error, isInitialLoading, refresh } = useLocalFirstQuery(userInfoQuery(user?.id))
  const { changes, known } = useUserInfoEdits()
  const info = changes ? { ...(data ?? known), ...changes } : data
  useEffect(() => {
    // A phone may close an app in the background, so changes are saved at once.
    const saveWhenHidden = () => document.hidden && saveUserInfo()
    window.addEventListener('pagehide', saveUserInfo)
    document.addEventListener('visibilitychange', saveWhenHidden)
    return () => {
      window.removeEventListener('pagehide', saveUserInfo)
      document.removeEventListener('visibilitychange', saveWhenHidden)
      saveUserInfo()
    }
  }, [])
  return (
    <SettingsFrame title="个人信息">
      {isInitialLoading && !info && <Skeleton className="h-80 rounded-card" />}
      {!isInitialLoading && !info && (
        <ContentUnavailable failed="个人信息加载失败" failure={error} onRetry={() => void refresh({ force: true })} />
      )}
      {info && <InfoForm info={info} />}
    </SettingsFrame>
  )
}

function InfoForm({ info }: { info: GraphUserInfo }) {
  const isOnline = useOnlineStatus()
  const id = useId()
  useEffect(() => void restoreUserInfo(), [])
  const change = (changes: GraphUserInfo) => {
    if (networkStatusMonitor.canRequest()) editUserInfo(info, changes)
    else toast.info('离线状态无法保存个人信息，请联网后修改')
  }
  const text = (name: 'occupation' | 'location' | 'bio') => ({
    id: `${id}-${name}`,
    disabled: !isOnline,
    value: info[name] ?? '',
    onChange: ({ target }: { target: { value: string } }) => change({ [name]: target.value }),
  })
  return (
    <>
      {!isOnline && (
        <CachedContentNotice description="离线状态：仅可查看上次缓存的资料，修改需要联网" className="px-1" />
      )}
      <Card>
        <h2 className="mb-3 text-base font-semibold">基本信息</h2>
        <div className="grid gap-4">
          <UsernameField />
          <div className="grid gap-1.5">
            <Label htmlFor={`${id}-gender`}>性别</Label>
            <Select
              id={`${id}-gender`}
              placeholder="选择性别"
              options={GENDERS}
              disabled={!isOnline}
              value={info.gender || undefined}
              onChange={(gender) => change({ gender })}
            />
          </div>
          <div className="grid gap-1.5">
            <p className="font-semibold">生日</p>
            <DatePickerField
              value={birthdayOf(info)}
              onChange={(birthday) => change({ birthday })}
              title="选择生日"
              placeholder="选择生日"
              minDate="1900-01-01"
              maxDate={toLocalDateKey()}
              allowClear
              disabled={!isOnline}
            />
            {info.zodiac && <p className="text-xs text-muted-foreground">星座：{info.zodiac}</p>}
          </div>
        </div>
      </Card>
      <Card>
        <h2 className="mb-3 text-base font-semibold">工作与生活</h2>
        <div className="grid gap-4">
          <div className="grid gap-1.5">
            <Label htmlFor={`${id}-occupation`}>职业</Label>
            <Input placeholder="你的职业" {...text('occupation')} />
          </div>
          <div className="grid gap-1.5">
            <Label htmlFor={`${id}-location`}>
              <MapPin className="size-4 text-muted-foreground" aria-hidden />
              所在地
            </Label>
            <Input placeholder="你所在的城市" {...text('location')} />
          </div>
        </div>
      </Card>
      <Card>
        <h2 className="mb-3 text-base font-semibold">个人简介</h2>
        <Textarea aria-label="个人简介" rows={4} placeholder="写点什么介绍自己吧..." {...text('bio')} />
      </Card>
      <ListGroup note="部分信息可能从对话中自动提取">
        <ListRow
          icon={<VelmorineConstellation aria-hidden="true" />}
          title="我的岚汐图"
          description="查看AI了解你的所有信息"
          href="/profile/graph"
        />
      </ListGroup>
    </>
  )
}
