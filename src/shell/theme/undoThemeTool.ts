import { useThemeStore } from './themeStore'

/** Lets the assistant undo the theme that it has just applied. */
export function undoTheme(): string {
  const { previous, undo } = useThemeStore.getState()
  if (!previous) return '当前设备没有可撤销的换肤记录'
  undo()
  return '已撤销本次换肤'
}
