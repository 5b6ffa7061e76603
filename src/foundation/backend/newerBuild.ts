/** Whether the server has newer pages than this one. Fails without a network, and while a proxy answers in its place. */
export async function hasNewerBuild(): Promise<boolean> {
  const options = { cache: 'no-store', signal: AbortSignal.timeout(5_000) } as const
  const answer = await fetch(`/m/version.json?t=${Date.now()}`, options)
  if (answer.status === 404) return false // under `npm run dev` there is none
  if (!answer.ok) throw new Error(`The server answers ${answer.status}`)
  const { build }: { build?: string } = await answer.json()
  return Boolean(build) && build !== import.meta.env.VITE_BUILD_ID
}
