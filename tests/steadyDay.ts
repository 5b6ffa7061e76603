/**
 * Each test file begins half an hour after a midnight in Riyadh, so that no day ends under it, whenever it runs. UTC still
 * has the day before, and whoever takes that for today is found out. An embedded database takes the time from here.
 */
const HOUR_MS = 3_600_000

// Files can share a process, and the one before has put its own clock there.
const MachineDate: DateConstructor = Object.getPrototypeOf(new Date()).constructor
const { now } = MachineDate
const sinceThen = (now() + 2.5 * HOUR_MS) % (24 * HOUR_MS)
const steadyNow = () => now() - sinceThen

globalThis.Date = new Proxy(MachineDate, {
  construct: (machine, parts, made) => Reflect.construct(machine, parts.length > 0 ? parts : [steadyNow()], made),
  // A test can put a clock of its own there.
  get: (machine, key) => (key === 'now' && machine.now === now ? steadyNow : Reflect.get(machine, key)),
})
