export async function handlePages(
  _request: Request,
  _context: { pagesDir: string; anonKey: string },
): Promise<Response> {
  return new Response('Not found', { status: 404 })
}
