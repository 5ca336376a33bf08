/** Shown instead of a tab's content if its plug-in is switched off. */
export const PluginOffNote = ({ name }: { name: string }) => (
  <p className="pt-24 text-center text-sm text-muted-foreground">{name}已停用，可在插件管理中重新开启。</p>
)
