/** Starts an edge function on Deno, as the hosted service does, and fails unless it answers. */
const [file] = Deno.args
// The service gives every function its address and keys.
Deno.env.set('SUPABASE_URL', 'http://127.0.0.1:1')
for (const keys of ['SUPABASE_PUBLISHABLE_KEYS', 'SUPABASE_SECRET_KEYS']) Deno.env.set(keys, '{"default": "a key"}')
await import(new URL(`../${file}`, import.meta.url).href)
const answer = await fetch('http://127.0.0.1:8000', { method: 'OPTIONS' })
if (!answer.ok) throw new Error(`${file} answers with ${answer.status}`)
console.log(`✓ ${file} answers on Deno`)
Deno.exit()
