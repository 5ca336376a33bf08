import { useEffect, useState, type ComponentType } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { Label } from '@/ui/form/Label'
import { Switch } from '@/ui/form/Switch'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { HeaderSamples } from './headerSamples'
import { IconSamples } from './iconSamples'
import { MenuSamples } from './menuSamples'
import { ContentSamples, NavigationSamples, StateSamples } from './pageSamples'
import { PALETTES, type PaletteId } from './palettes'
import { TextSamples } from './textSamples'

/** The component kit: every shared component in every state, for building screens. Shown in development only. */
export function KitPage() {
  const [shown, setShown] = useState<PaletteId[]>(['purple', 'light'])
  const [hasGlass, setHasGlass] = useState(true)
  const [isLarge, setIsLarge] = useState(false)
  useDocumentLook(shown[shown.length - 1] ?? 'purple', hasGlass, isLarge)

  const toggle = (id: PaletteId) =>
    setShown((ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]))

  return (
    <PageLayout
      header={
        <>
          <MobilePageHeader sticky title="组件" onBack={() => navigateBack(appRouter)} />
          <DesktopPageHeader sticky title="组件" subtitle="每一件，每一种样子" />
        </>
      }
    >
      <div className="flex flex-wrap items-center gap-x-6 gap-y-3 px-gutter py-3">
        <div role="group" aria-label="配色" className="flex flex-wrap gap-2">
          {PALETTES.map(({ id, name }) => (
            <ChoiceChip key={id} isChosen={shown.includes(id)} onClick={() => toggle(id)}>
              {name}
            </ChoiceChip>
          ))}
        </div>
        <Toggle label="玻璃" isOn={hasGlass} onChange={setHasGlass} />
        <Toggle label="特大字号" isOn={isLarge} onChange={setIsLarge} />
      </div>
      <div className="grid grow desktop:grid-cols-2">
        {PALETTES.filter(({ id }) => shown.includes(id)).map(({ id, name }) => (
          <section
            key={id}
            aria-label={name}
            data-palette-preview={id}
            data-preview-glass={hasGlass ? 'on' : 'off'}
            className="min-w-0 bg-background px-gutter py-7"
          >
            <header className="mb-5 flex items-baseline gap-3">
              <h2 className="font-serif text-2xl font-semibold">{name}</h2>
              <span className="text-xs text-muted-foreground">data-theme="{id}"</span>
            </header>
            <KitSheet />
          </section>
        ))}
      </div>
    </PageLayout>
  )
}

/** Collects every component that a file of samples exports. */
const samplesOf = (files: Record<string, Record<string, ComponentType>>) => Object.values(files).flatMap(Object.values)
const formSamples = samplesOf(import.meta.glob('./formSamples.tsx', { eager: true }))
const overlaySamples = samplesOf(import.meta.glob('./overlaySamples.tsx', { eager: true }))

const KitSheet = () => (
  <div className="grid gap-x-7 gap-y-5 md:grid-cols-2">
    <div className="flex min-w-0 flex-col gap-5">
      {formSamples.map((Samples) => (
        <Samples key={Samples.name} />
      ))}
      <NavigationSamples />
      <TextSamples />
    </div>
    <div className="flex min-w-0 flex-col gap-5">
      <ContentSamples />
      <MenuSamples />
      {overlaySamples.map((Samples) => (
        <Samples key={Samples.name} />
      ))}
    </div>
    <div className="flex min-w-0 flex-col gap-5 md:col-span-2">
      <HeaderSamples />
    </div>
    <StateSamples />
    <div className="md:col-span-2">
      <IconSamples />
    </div>
  </div>
)

function Toggle({ label, isOn, onChange }: { label: string; isOn: boolean; onChange: (isOn: boolean) => void }) {
  return (
    <Label className="gap-2">
      {label}
      <Switch checked={isOn} onCheckedChange={onChange} aria-label={label} />
    </Label>
  )
}

/** Gives the whole document the last chosen palette, because overlays open outside of the samples. */
function useDocumentLook(palette: PaletteId, hasGlass: boolean, isLarge: boolean) {
  const { pageActive } = usePageActivity()
  useEffect(() => {
    // The page may stay mounted while another one is shown, and must not change the look of that one.
    if (!pageActive) return undefined
    const root = document.documentElement
    const { theme, glass } = root.dataset
    const scale = root.style.getPropertyValue('--font-scale')
    root.dataset.theme = palette
    root.dataset.glass = hasGlass ? 'on' : 'off'
    root.style.setProperty('--font-scale', isLarge ? '1.25' : '1')
    return () => {
      root.dataset.theme = theme
      root.dataset.glass = glass
      root.style.setProperty('--font-scale', scale)
    }
  }, [pageActive, palette, hasGlass, isLarge])
}
