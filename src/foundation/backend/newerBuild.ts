/** Whether the server has newer pages than this one. Fails without a network. */
export async function hasNewerBuild(): Promise<boolean> {
  const options = { cache: 'no-store', signal: AbortSignal.timeout(5_000) } as const
  const answer = await fetch(`/m/version.json?t=${Date.now()}`, options)
  const { build }: { build?: string } = answer.ok ? await answer.json() : {}
  return Boolean(build) && build !== import.meta.env.VITE_BUILD_ID
}
