/*
 * Times the questions that an open page repeats, once as the owner of a company and once as an
 * employee with limited views. Each question is first asked plainly, and what it returns is handed
 * back in the timed runs, so these measure the case in which nothing is new.
 */
import { fill, newCompany, openCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/**
 * One message every two minutes, the last of them now. The four kinds of room take turns, 25,000
 * messages each: message 3 goes to "dm:3|x".
 */
const MESSAGES = 100_000

/** Five months of a talkative company, and the rights of two people in it. */
const months = (company: string, seller: string) => `
  insert into employees (id, tenant_id, name) values ('talker', '${company}', 'Talker');
  insert into staff_logins (user_id, company_id, staff_id, permissions)
  values ('${seller}', '${company}', 'talker', '{"ver": 2, "views": ["sales", "inventory", "hr"]}');
  insert into chat_messages (id, tenant_id, created_at, channel, sender_id, sender_name, body)
  select 'chat' || place, '${company}', now() - (${MESSAGES} - place) * interval '2 minutes',
    (array['dept:sales', 'dept:hr', 'dm:owner|talker', 'dm:' || place % 300 || '|x'])[place % 4 + 1], 'e' || place % 300,
    'Somebody', repeat('Hello. ', 20)
  from generate_series(1, ${MESSAGES}) as place;`

/** What every open page asks the service again and again. */
export default async function messenger(report: Report): Promise<void> {
  const { backend } = await openCompany()
  const { client: owner, owner: company } = await newCompany(backend)
  // This sign-up supplies only a user; the staff login written by months ties him to the first
  // company.
  const { client: seller, owner: login } = await newCompany(backend)
  await fill(backend, months(company, login))

  for (const [who, client] of Object.entries({ owner, employee: seller })) {
    const p_rooms = ['dept:sales', 'dept:hr']
    const news = async (p_since?: string) => (await client.rpc('team_news', { p_rooms, p_since }).throwOnError()).data
    const room = async (p_room: string, p_shown = '') =>
      (await client.rpc('chat_room', { p_room, p_shown }).throwOnError()).data

    // No message arrives after this moment, so every run below asks for news that does not exist.
    const { moment } = await news()
    const again = await timesOf(() => news(moment), 100)
    report(`Any news for an open page (${who})`, usualAndLongest(again), 'under 5 ms')
    for (const name of ['dm:owner|talker', 'dept:sales']) {
      // The mark stands for what the page already shows; sending it back asks only whether the
      // room has changed.
      const { mark } = await room(name)
      const unchanged = await timesOf(() => room(name, mark), 100)
      report(`  in an open room, ${name.slice(0, name.indexOf(':'))}`, usualAndLongest(unchanged), 'under 5 ms')
    }
    report('  the first question of a page', usualAndLongest(await timesOf(() => news(), 9)))
    report('  opening a room', usualAndLongest(await timesOf(() => room('dept:sales'), 9)))
  }
  await backend.close()
}
