export function HomePage() {
  return (
    <main className="flex min-h-screen flex-col items-center justify-center gap-2 px-gutter">
      <h1 className="font-serif text-3xl font-semibold">岚汐记</h1>
      <p className="text-sm text-muted-foreground">小汐在这里等你</p>
    </main>
  )
}
