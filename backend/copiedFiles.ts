import { MemoryFS } from '@electric-sql/pglite'

/** Where the embedded database looks for its files. */
const DATA_DIR = '/pglite/data'

/**
 * Files in memory that begin as a copy of another database's. Each file of tests opens one, and the embedded database's own
 * way of reading a copy takes longer than all the rest of that.
 */
export class CopiedFiles extends MemoryFS {
  constructor(private readonly copy: Uint8Array) {
    super()
  }

  override async initialSyncFs(): Promise<void> {
    const { FS } = this.pg!.Module
    for (const { name, contents } of filesOf(this.copy)) {
      const path = `${DATA_DIR}/${name}`
      if (contents) FS.writeFile(path, contents, { canOwn: true })
      else FS.mkdirTree(path)
    }
  }
}

const BLOCK = 512

/** What a tar archive of short names holds, each folder before its files. */
function* filesOf(tar: Uint8Array): Generator<{ name: string; contents?: Uint8Array }> {
  const text = (from: number, to: number) =>
    Buffer.from(tar.buffer, tar.byteOffset + from, to - from)
      .toString('latin1')
      .split('\0')[0]
  let at = 0
  while (tar[at]) {
    const size = Number.parseInt(text(at + 124, at + 136), 8)
    const isFolder = text(at + 156, at + 157) === '5'
    const start = at + BLOCK
    yield { name: text(at, at + 100), contents: isFolder ? undefined : tar.slice(start, start + size) }
    at = start + Math.ceil(size / BLOCK) * BLOCK
  }
}
