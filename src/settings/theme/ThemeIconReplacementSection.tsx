import { useState, type ComponentType } from 'react'
import { toast } from 'sonner'
import { launchAssistantPrompt } from '@/chat/screen/promptSheet/assistantLaunch'
import { appRouter } from '@/core/navigation/appRouter'
import { createRequestKey } from '@/core/storage/requestKey'
import type { CustomTheme } from '@/shell/theme/applyThemeToDocument'
import type { ThemeIconKey } from '@/shell/theme/themeFormat'
import { THEME_ICON_CATALOGUE, THEME_ICON_GROUPS, type ThemeIconEntry } from '@/shell/theme/themeIconCatalogue'
import { makeThemePrompt, type SavedTheme } from '@/shell/theme/themeLibrary'
import { useThemeStore } from '@/shell/theme/themeStore'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineTheme } from '@/ui/icons/brandIcons'
import { Surface } from '@/ui/overlays/Surface'
import { EmptyState } from '@/ui/page/EmptyState'
import {
  hasChanged,
  importIconPack,
  makeIconPackPrompt,
  saveIconVersion,
  type IconMap,
  type PickedFile,
} from './iconDraft'
import { IconReplaceSheet } from './IconReplaceSheet'

export interface FilePickerProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The files are in the order in which they were chosen. */
  onConfirm: (files: PickedFile[]) => void
}

interface SectionProps {
  FilePicker: ComponentType<FilePickerProps>
}

/** Replaces the app's icons with the user's own images. Only available for custom themes. */
export function ThemeIconReplacementSection({ FilePicker }: SectionProps) {
  const custom = useThemeStore((store) => store.custom)
  return (
    <section className="flex flex-col gap-4">
      {custom ? <IconWorkshop key={custom.id} theme={custom} FilePicker={FilePicker} /> : <NoOwnTheme />}
    </section>
  )
}

const NoOwnTheme = () => (
  <>
    <Heading text="把 App 里的品牌图标换成自己的图片。" />
    <Surface className="rounded-card">
      <EmptyState
        icon={VelmorineTheme}
        title="还没有可换图的自定义主题"
        hint={`当前使用内置主题。先用对话做一套自定义主题，再回来把它里面的 ${THEME_ICON_CATALOGUE.length} 个图标换成图片。`}
        action={<Button onClick={() => launchAssistantPrompt(makeThemePrompt())}>对话制作主题</Button>}
      />
    </Surface>
  </>
)

const Heading = ({ text }: { text: string }) => (
  <div>
    <h2 className="text-lg font-semibold">图标</h2>
    <p className="text-sm text-muted-foreground">{text}</p>
  </div>
)

function IconWorkshop({ theme, FilePicker }: SectionProps & { theme: CustomTheme }) {
  const [draft, setDraft] = useState<IconMap>(theme.spec.icons ?? {})
  const [pickedUrls, setPickedUrls] = useState<Record<string, string>>({})
  const [selected, setSelected] = useState<ThemeIconKey>()
  const [picker, setPicker] = useState<'single' | 'pack'>()
  const { isBusy: isSaving, run } = useBusy()
  const [keyFor] = useState(createRequestKey)

  const isChanged = hasChanged(draft, theme.spec.icons)
  const replaced = Object.values(draft).filter(Boolean).length
  const urlOf = (key: ThemeIconKey) => {
    const fileId = draft[key]
    return fileId && (pickedUrls[fileId] ?? theme.assets.find((asset) => asset.fileId === fileId)?.url)
  }

  const take = (files: PickedFile[]) => {
    const images = files.filter(({ type }) => type === 'image')
    setPickedUrls({ ...pickedUrls, ...Object.fromEntries(images.map(({ fileId, url }) => [fileId, url])) })
    if (picker === 'pack') setDraft({ ...draft, ...importIconPack(images) })
    else if (!images[0]) toast.error('请选择图片文件作为图标')
    else if (selected) setDraft({ ...draft, [selected]: images[0].fileId })
    setPicker(undefined)
  }
  const reset = (key: ThemeIconKey) => {
    const { [key]: _removed, ...rest } = draft
    setDraft(rest)
  }
  const save = async () => {
    let made: SavedTheme
    const isSaved = await run(async () => {
      made = await saveIconVersion(theme, draft, keyFor(draft))
      toast.success('已生成新版本，预览确认后应用')
    }, '保存失败，请重试')
    if (isSaved) appRouter.push(`/profile/theme?themeId=${encodeURIComponent(made!.id)}`)
  }

  const entry = THEME_ICON_CATALOGUE.find(({ key }) => key === selected)
  return (
    <>
      <Heading text={`当前主题「${theme.name}」。点图标换图，保存后生成新版本。`} />
      {/* Disabled while saving. The saved theme is opened afterwards, and icons chosen in the meantime would be lost. */}
      <div inert={isSaving} className="grid grid-cols-2 gap-2 tablet:flex">
        <Button variant="outline" onClick={() => launchAssistantPrompt(makeIconPackPrompt(theme.name))}>
          对话生成图标
        </Button>
        <Button variant="outline" onClick={() => setPicker('pack')}>
          整套导入
        </Button>
        <Button variant="outline" disabled={!replaced} onClick={() => setDraft({})}>
          恢复全部默认
        </Button>
        <Button disabled={!isChanged || isSaving} onClick={() => void save()}>
          {isSaving ? '保存中…' : '保存为新版本'}
        </Button>
      </div>
      {isChanged && (
        <p role="status" className="text-sm text-muted-foreground">
          已更换 {replaced} 个图标；保存只生成新版本，不会直接改动当前主题。
        </p>
      )}
      <Surface inert={isSaving} className="flex flex-col gap-5 rounded-card p-4">
        {THEME_ICON_GROUPS.map(({ id, label }) => (
          <div key={id} role="group" aria-label={`${label}图标`}>
            <p className="mb-2 text-xs text-muted-foreground">{label}</p>
            <div className="grid grid-cols-4 gap-3 sm:grid-cols-5 md:grid-cols-6 lg:grid-cols-8">
              {THEME_ICON_CATALOGUE.filter(({ group }) => group === id).map((icon) => (
                <IconTile key={icon.key} icon={icon} url={urlOf(icon.key)} onSelect={() => setSelected(icon.key)} />
              ))}
            </div>
          </div>
        ))}
      </Surface>
      {entry && (
        <IconReplaceSheet
          icon={entry}
          url={urlOf(entry.key)}
          isCustom={draft[entry.key] !== undefined}
          open={picker === undefined}
          onOpenChange={(open) => {
            if (!open && !picker) setSelected(undefined)
          }}
          onPick={() => setPicker('single')}
          onReset={() => reset(entry.key)}
        />
      )}
      <FilePicker
        open={picker !== undefined}
        onOpenChange={(open) => {
          if (!open) setPicker(undefined)
        }}
        onConfirm={take}
      />
    </>
  )
}

interface IconTileProps {
  icon: ThemeIconEntry
  url?: string
  onSelect: () => void
}

const IconTile = ({ icon: { key, label, Icon }, url, onSelect }: IconTileProps) => (
  <button
    type="button"
    aria-label={`${label}图标`}
    data-theme-icon-key={key}
    onClick={onSelect}
    className="grid min-w-0 justify-items-center gap-1 rounded-inner py-1"
  >
    <span
      className={cn(
        'relative grid size-12 place-items-center rounded-inner border bg-(--theme-icon-tile)',
        url ? 'border-primary-line' : 'border-transparent',
      )}
    >
      {url ? <img src={url} alt="" className="size-7 object-contain" /> : <Icon size={24} />}
      {url && <i className="absolute top-1 right-1 size-1.5 rounded-full bg-primary" />}
    </span>
    <span className="max-w-full truncate text-2xs">{label}</span>
  </button>
)
