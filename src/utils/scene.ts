/** The words of a scanned code, "mid-12&from-poster", encoded. */
function sceneWords(scene = ''): string[] {
  try {
    return decodeURIComponent(scene).split('&').filter(Boolean)
  } catch {
    return []
  }
}

export const readScene = (scene?: string): { mid?: string; from?: string } => Object.fromEntries(sceneWords(scene).map(word => word.split('-')))

/** The same code without who shared it, for somebody else to share; nothing when that was all. */
export const unsignedScene = (scene?: string) => sceneWords(scene).filter(word => !/^(mid|from)-/.test(word)).join('&') || undefined
