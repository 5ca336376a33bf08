import { useEffect, useEffectEvent, useRef, useState, type ComponentProps, type ComponentType } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { earlyToast } from '@/ui/overlays/earlyToast'
import type { AllCommandsPalette } from './AllCommandsPalette'
import type { CommandPaletteItem } from './commands'
import { OPEN_COMMAND_PALETTE_EVENT } from './openCommandPalette'
import { pushRecentRoute, readRecentRoutes } from './recentRoutes'

type Palette = ComponentType<ComponentProps<typeof AllCommandsPalette>>

const load = async (): Promise<Palette> => (await import('./AllCommandsPalette')).AllCommandsPalette

/** Handles the keyboard shortcut from the start. The palette's own code is loaded after the page. */
export function CommandPaletteHost({ path }: { path: string }) {
  const [isOpen, setIsOpen] = useState(false)
  const [recentHrefs, setRecentHrefs] = useState(readRecentRoutes)
  /** Text typed before the palette's code is loaded. */
  const [early, setEarly] = useState('')
  // Not React's `lazy`, which shows its fallback for a moment even if the code is already loaded.
  const [Palette, setPalette] = useState<Palette>()
  const opener = useRef<Element>(null)
  // Closes the palette whenever the page changes, for example by the browser's back button.
  const [shownAt, setShownAt] = useState(path)
  if (shownAt !== path) {
    setShownAt(path)
    setIsOpen(false)
  }

  const take = (arrived: Palette) => setPalette(() => arrived)
  useEffect(() => {
    load().then(take, () => undefined)
  }, [])
  // Adds each opened page to the palette's recent pages. Later changes of the page's query parameters aren't added:
  // otherwise a single page could fill the whole list.
  useEffect(() => {
    pushRecentRoute(routeToRemember(path, window.location.search))
  }, [path])

  const open = useEffectEvent(() => {
    if (!isOpen) opener.current = document.activeElement
    setEarly('')
    setRecentHrefs(readRecentRoutes())
    setIsOpen(true)
    if (!Palette)
      load().then(take, () => {
        // The palette's code can't be loaded, for example after a new release. The page itself still works.
        earlyToast.error('快速跳转没有加载出来，请刷新页面')
        setIsOpen(false)
      })
  })
  const toggle = useEffectEvent(() => (isOpen ? setIsOpen(false) : open()))
  useEffect(() => {
    const handleOpen = () => open()
    const press = (event: KeyboardEvent) => {
      if (event.isComposing || !(event.ctrlKey || event.metaKey) || event.key.toLowerCase() !== 'k') return
      event.preventDefault()
      toggle()
    }
    window.addEventListener(OPEN_COMMAND_PALETTE_EVENT, handleOpen)
    window.addEventListener('keydown', press)
    return () => {
      window.removeEventListener(OPEN_COMMAND_PALETTE_EVENT, handleOpen)
      window.removeEventListener('keydown', press)
    }
  }, [])

  useEffect(() => {
    if (!isOpen) return undefined
    return () => {
      if (opener.current instanceof HTMLElement) opener.current.focus({ preventScroll: true })
    }
  }, [isOpen])

  const select = ({ run, href }: CommandPaletteItem) => {
    setIsOpen(false)
    if (run) run()
    else if (href) appRouter.push(href)
  }
  if (!isOpen) return null
  if (!Palette)
    return (
      // Receives what the user types until the palette's code is loaded. Otherwise these letters would go into the
      // field that had the focus before.
      <input
        autoFocus
        aria-label="搜索命令"
        className="sr-only"
        value={early}
        onChange={({ target }) => setEarly(target.value)}
      />
    )
  return <Palette typed={early} recentHrefs={recentHrefs} onClose={() => setIsOpen(false)} onSelect={select} />
}

function routeToRemember(path: string, search: string): string {
  const query = new URLSearchParams(search)
  query.delete('pane')
  const rest = query.toString()
  return rest ? `${path}?${rest}` : path
}
