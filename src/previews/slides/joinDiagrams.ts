import type { PptxSourceModel } from '@pptx-glimpse/document'

/**
 * Lets the renderer find the drawings of SmartArt diagrams. PowerPoint lists a diagram's data and its drawing in the
 * relationships of the slide, but the renderer looks for the drawing in the relationships of the data, and would leave
 * the diagram out.
 */
export function joinDiagrams(source: PptxSourceModel): PptxSourceModel {
  const { relationships, rawParts = [] } = source.packageGraph
  const groups = new Map(relationships.map((group) => [group.sourcePartPath, group]))
  for (const { partPath } of source.slides) {
    const ofSlide = groups.get(partPath)?.relationships ?? []
    for (const { type, target } of ofSlide) {
      if (!type.endsWith('/diagramData')) continue
      const path = absolute(target, partPath)
      const data = rawParts.find((part) => part.partPath === path)
      const drawingId = data?.kind === 'binary' && DRAWING_ID.exec(new TextDecoder().decode(data.bytes))?.[1]
      const drawing = ofSlide.find(({ id }) => id === drawingId)
      if (!data || !drawing) continue
      const named = { ...drawing, target: `/${absolute(drawing.target, partPath)}` }
      const ofData = groups.get(data.partPath)?.relationships ?? []
      groups.set(data.partPath, { sourcePartPath: data.partPath, relationships: [named, ...ofData] })
    }
  }
  return { ...source, packageGraph: { ...source.packageGraph, relationships: [...groups.values()] } }
}

const DRAWING_ID = /dataModelExt\b[^>]* relId="([^"]+)"/

const absolute = (target: string, from: string) => decodeURI(new URL(target, `http://deck/${from}`).pathname.slice(1))
