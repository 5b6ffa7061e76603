const COLOURS = ['#4A2FE0', '#7c3aed', '#0891b2', '#db2777', '#ea580c', '#059669', '#4f46e5', '#b45309']

/** The first letters of the first two words of a name. */
export function initialsOf(name: string | null | undefined): string {
  const words = (name ?? '').trim().split(/\s+/).filter(Boolean)
  return (
    words
      .slice(0, 2)
      .map(word => [...word][0])
      .join('') || '?'
  )
}

/** The colour of somebody, the same on every phone. */
export function avatarGradient(id: string): string {
  let hash = 0
  for (const character of id) hash = (hash * 31 + character.charCodeAt(0)) >>> 0
  const colour = COLOURS[hash % COLOURS.length]
  return `linear-gradient(145deg, ${colour}, ${colour}cc)`
}
