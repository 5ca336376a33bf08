/** In place of a segment that belongs to a plug-in. */
export const PluginOffNote = ({ name }: { name: string }) => (
  <p className="pt-24 text-center text-sm text-muted-foreground">{name}已停用，可在插件管理中重新开启。</p>
)
