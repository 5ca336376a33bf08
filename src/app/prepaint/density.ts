/**
 * Runs in the page itself, before the first paint: compact lists would jump otherwise. Standing alone it asks the
 * storage by hand; `listDensity.ts` writes the record.
 */
try {
  const stored = JSON.parse(localStorage.getItem('velmorine:pc-density') ?? 'null') as { state?: { density?: string } }
  if (stored.state?.density === 'compact') document.documentElement.dataset.density = 'compact'
} catch {
  // Without a record, or with junk in it, lists stand comfortably.
}

export {}
