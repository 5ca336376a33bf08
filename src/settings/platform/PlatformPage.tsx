import { Copy, ExternalLink, Globe, RefreshCw, ShieldCheck, Smartphone, type LucideIcon } from 'lucide-react'
import { useAuth } from '@/auth/useAuth'
import { openExternalLink } from '@/shell/navigation/useOpenExternalLink'
import { copyWithToast } from '@/ui/form/copyWithToast'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { SettingsFrame } from '../SettingsFrame'

const WEB_APP_URL: string = import.meta.env.VITE_WEB_APP_URL || window.location.origin
const WEBSITE_URL: string = import.meta.env.VITE_WEBSITE_URL || window.location.origin
const ADMIN_URL: string = import.meta.env.VITE_ADMIN_URL || `${window.location.origin}/admin`

const ADMINISTRATORS = ['admin', 'super_admin']

const DEVICES: readonly [LucideIcon, title: string, text: string][] = [
  [Globe, '网页版', '当前使用的版本，浏览器打开即用，适合写作和整理'],
  [Smartphone, 'Android App', '支持语音输入、热更新，随时随地记录随想'],
  [RefreshCw, '自动同步', '日记、目标、星图等数据在手机和电脑之间实时同步，切换设备无缝衔接'],
]

/** Lists the platforms on which the app is available, and its addresses. */
export function PlatformPage() {
  const { user } = useAuth()
  return (
    <SettingsFrame title="多端同步">
      <p className="px-1 text-sm text-muted-foreground">岚汐记支持网页版和 Android App 使用，数据实时同步。</p>
      <ListGroup>
        {DEVICES.map(([Icon, title, text]) => (
          <ListRow key={title} icon={<Icon strokeWidth={1.5} aria-hidden />} title={title} description={text} />
        ))}
      </ListGroup>
      <ListGroup heading="网页版地址" className="md:hidden">
        <CopyableLinkRow url={WEB_APP_URL} />
      </ListGroup>
      <ListGroup heading="官网">
        <CopyableLinkRow url={WEBSITE_URL} />
      </ListGroup>
      {ADMINISTRATORS.includes(String(user?.role)) && (
        <ListGroup
          heading={
            <span className="inline-flex items-center gap-1.5">
              <ShieldCheck className="size-3.5" aria-hidden />
              管理后台
            </span>
          }
        >
          <CopyableLinkRow url={ADMIN_URL} />
        </ListGroup>
      )}
    </SettingsFrame>
  )
}

function CopyableLinkRow({ url }: { url: string }) {
  const display = url.replace(/^https?:\/\//, '')
  const copy = () => void copyWithToast(url, '链接已复制', '复制失败，请手动复制链接')
  return (
    <ListRow
      title={<span className="block truncate select-text">{display}</span>}
      control={
        <span className="flex gap-1">
          <HeaderIconButton ariaLabel={`复制${display}`} onClick={copy}>
            <Copy />
          </HeaderIconButton>
          <HeaderIconButton ariaLabel={`打开${display}`} onClick={() => openExternalLink(url)}>
            <ExternalLink />
          </HeaderIconButton>
        </span>
      }
    />
  )
}
