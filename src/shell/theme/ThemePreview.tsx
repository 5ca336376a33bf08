import { ImageOff } from 'lucide-react'
import { useEffect, useEffectEvent, useState, type CSSProperties } from 'react'
import { cn } from '@/ui/cn'
import { ThemeIconPreviewContext } from '@/ui/icons/iconStore'
import { MARKDOWN_THEMES } from './markdownTheme'
import { ThemeAppearanceMock } from './ThemeAppearanceMock'
import { loadThemeAssetUrl } from './themeAssetCache'
import { themeVariables, type ThemeIconKey, type ThemeSpec } from './themeFormat'
import { THEME_ICON_CATALOGUE } from './themeIconCatalogue'
import type { SavedTheme } from './themeLibrary'

type Pictures = Readonly<Record<string, string>>

interface ThemePreviewProps {
  theme: SavedTheme
  userId: string
  className?: string
}

/** The preview of a theme, in its own colours: a mock-up of the app, then the theme's pictures, settings and icons. */
export function ThemePreview({ theme, userId, className }: ThemePreviewProps) {
  const { id, name, spec } = theme
  const pictures = useThemePictures(theme, userId)
  const urlOf = (fileId?: string | null) => (fileId ? pictures?.[fileId] : undefined)
  const background = urlOf(spec.backgroundFileId)
  const decoration = urlOf(spec.decorationFileId)
  const icons = Object.fromEntries(
    Object.entries(spec.icons ?? {}).flatMap(([key, fileId]) => (urlOf(fileId) ? [[key, urlOf(fileId)!]] : [])),
  ) as Partial<Record<ThemeIconKey, string>>
  const isLoading = pictures === undefined
  const variables = themeVariables(spec) as CSSProperties
  const veil = `${spec.colors.background}99`
  return (
    <ThemeIconPreviewContext value>
      <div
        data-theme-preview-root=""
        data-custom-theme={id}
        style={{ ...variables, colorScheme: spec.mode }}
        className={cn('flex flex-col gap-section bg-background text-foreground', className)}
      >
        <ThemeAppearanceMock
          name={name}
          style={{
            ...variables,
            // The picture is faded as on the real page, so that text stays readable.
            ...(background && {
              background: `linear-gradient(${veil}, ${veil}), url("${background}") center / cover`,
            }),
            borderRadius: spec.radius,
          }}
          appearance={{ id, decorationUrl: decoration, markdown: spec.markdown }}
          icons={icons}
        />
        <ThemeDetailsPanel
          name={name}
          spec={spec}
          backgroundUrl={background}
          decorationUrl={decoration}
          isLoading={isLoading}
        />
        <ThemeIconsPanel spec={spec} icons={icons} isLoading={isLoading} />
      </div>
    </ThemeIconPreviewContext>
  )
}

/** Object URLs of the theme's pictures, by file id. Undefined while they are loading. */
function useThemePictures({ id, assets }: SavedTheme, userId: string): Pictures | undefined {
  // The key doesn't contain the URLs: they change at every refresh, and the same pictures would be loaded again.
  const key = JSON.stringify([userId, id, assets.map(({ fileId }) => fileId)])
  const [loaded, setLoaded] = useState<{ key: string; pictures: Pictures }>()
  const load = useEffectEvent(() =>
    Promise.all(assets.map(async (asset) => [asset.fileId, await loadThemeAssetUrl(userId, asset)] as const)),
  )
  useEffect(() => {
    let isStopped = false
    let made: string[] = []
    const release = () => made.forEach((url) => URL.revokeObjectURL(url))
    void load().then((results) => {
      const found = results.filter((result): result is [string, string] => result[1] !== null)
      made = found.map(([, url]) => url)
      if (isStopped) release()
      else setLoaded({ key, pictures: Object.fromEntries(found) })
    })
    return () => {
      isStopped = true
      release()
    }
  }, [key])
  return loaded?.key === key ? loaded.pictures : undefined
}

interface DetailsPanelProps {
  name: string
  spec: ThemeSpec
  backgroundUrl?: string
  decorationUrl?: string
  isLoading: boolean
}

const SWATCHES = [
  ['background', '主题底'],
  ['card', '卡片'],
  ['primary', '主色'],
  ['accent', '点缀'],
] as const

function ThemeDetailsPanel({ name, spec, backgroundUrl, decorationUrl, isLoading }: DetailsPanelProps) {
  const onOff = (isOn: boolean) => (isOn ? '开' : '关')
  const missing = isLoading ? '加载中…' : '暂不可用'
  const absent = isLoading ? '' : '当前图片不可用'
  const note = backgroundUrl ? '应用后铺满屏幕、居中裁切' : spec.backgroundFileId ? absent : '未设置，使用主题纯色底'
  const facts = [
    ['明暗', spec.mode === 'light' ? '浅色' : '深色'],
    ['圆角', `${spec.radius}px`],
    ['玻璃', onOff(spec.glass)],
    ['图标线宽', String(spec.iconStroke)],
    ['图标底座', onOff(spec.iconTile)],
    ['排版', MARKDOWN_THEMES.find(({ id }) => id === spec.markdown)?.name ?? spec.markdown],
  ]
  return (
    <section aria-label="背景图与外观参数" className="flex flex-col gap-3 text-sm">
      <PanelHeading title="背景图" note={note} />
      <div
        data-theme-preview-background={backgroundUrl ? '' : spec.backgroundFileId ? 'unavailable' : 'empty'}
        style={{ background: spec.colors.background }}
        className="grid min-h-28 place-items-center overflow-hidden rounded-inner border border-border text-center text-xs text-muted-foreground"
      >
        {backgroundUrl ? (
          <img src={backgroundUrl} alt={`${name}背景图`} className="max-h-72 object-contain" />
        ) : isLoading && spec.backgroundFileId ? (
          '背景图加载中…'
        ) : (
          <p className="grid justify-items-center gap-1 p-4">
            <ImageOff size={20} aria-hidden="true" />
            {spec.backgroundFileId ? '背景图暂不可用' : '这套主题没有背景图'}
            <span>{spec.backgroundFileId ? '可能已被删除、设为隐私或无权访问' : `底色 ${spec.colors.background}`}</span>
          </p>
        )}
      </div>
      <p className="flex items-center justify-between">
        右下角装饰图
        {decorationUrl ? (
          <img
            src={decorationUrl}
            alt={`${name}装饰图`}
            data-theme-preview-decoration=""
            className="size-8 object-contain"
          />
        ) : (
          <span className="text-muted-foreground">{spec.decorationFileId ? missing : '无'}</span>
        )}
      </p>
      <dl className="grid grid-cols-2 gap-2 sm:grid-cols-3">
        {facts.map(([term, value]) => (
          <div key={term} className="rounded-inner bg-fill px-3 py-2">
            <dt className="text-2xs text-muted-foreground">{term}</dt>
            <dd className="font-semibold">{value}</dd>
          </div>
        ))}
      </dl>
      <ul aria-label="主题配色" className="flex flex-wrap gap-4 text-xs text-muted-foreground">
        {SWATCHES.map(([key, label]) => (
          <li key={key} className="flex items-center gap-1.5">
            <span style={{ background: spec.colors[key] }} className="size-4 rounded-full border border-border" />
            {label}
          </li>
        ))}
      </ul>
    </section>
  )
}

interface IconsPanelProps {
  spec: ThemeSpec
  icons: Partial<Record<ThemeIconKey, string>>
  isLoading: boolean
}

function ThemeIconsPanel({ spec, icons, isLoading }: IconsPanelProps) {
  const replaced = Object.keys(spec.icons ?? {}).length
  const missing = replaced - Object.keys(icons).length
  return (
    <section aria-label="图标预览" className="flex flex-col gap-3 text-sm">
      <PanelHeading
        title="图标"
        note={replaced ? `已替换 ${replaced}/${THEME_ICON_CATALOGUE.length}` : '使用品牌默认图标'}
      />
      <ul className="grid grid-cols-5 gap-3 sm:grid-cols-6">
        {THEME_ICON_CATALOGUE.map(({ key, label, Icon }) => (
          <li key={key} className="grid min-w-0 justify-items-center gap-1">
            <span
              data-theme-preview-icon={key}
              data-icon-tile={spec.iconTile ? 'on' : 'off'}
              style={{
                background: spec.iconTile ? spec.colors.muted : 'transparent',
                borderRadius: Math.min(12, spec.radius),
              }}
              className="grid size-9 place-items-center"
            >
              {icons[key] ? (
                <img src={icons[key]} alt="" data-icon-source="theme" className="size-5.5 object-contain" />
              ) : (
                <Icon size={22} aria-hidden="true" />
              )}
            </span>
            <span className="text-2xs text-muted-foreground">{label}</span>
          </li>
        ))}
      </ul>
      {missing > 0 && (
        <p role="status" className="text-xs text-muted-foreground">
          {isLoading ? '图标图片加载中…' : `${missing} 个图标图片未加载，暂时显示品牌默认图标。`}
        </p>
      )}
    </section>
  )
}

const PanelHeading = ({ title, note }: { title: string; note: string }) => (
  <h3 className="flex items-baseline justify-between gap-3 font-semibold">
    {title}
    <span className="text-xs font-normal text-muted-foreground">{note}</span>
  </h3>
)
