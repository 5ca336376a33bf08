import { useThemeStore } from './themeStore'

/** The assistant takes back the look it has just put on. */
export function undoTheme(): string {
  const { previous, undo } = useThemeStore.getState()
  if (!previous) return '当前设备没有可撤销的换肤记录'
  undo()
  return '已撤销本次换肤'
}
