/*
 * Hands image jobs to a worker and returns their results as promises. Each job gets its own
 * message channel, so overlapping answers can't be mixed up. Normalizing and turning a page both
 * run the same job, in a worker that is ended afterwards even if the job fails.
 */
import type { ScanJobs } from './scanWorker'

/** Works on images beside the page, which goes on answering. */
export function openImageDesk() {
  const worker = new Worker(new URL('./scanWorker.ts', import.meta.url), { type: 'module' })
  return {
    run<Job extends keyof ScanJobs>(job: Job, input: Parameters<ScanJobs[Job]>[0]): ReturnType<ScanJobs[Job]> {
      const { port1, port2 } = new MessageChannel()
      const answer = new Promise((resolve, reject) => {
        port1.onmessage = ({ data }) => ('failure' in data ? reject(new Error(data.failure)) : resolve(data.result))
        // Worker errors don't arrive on the port; without this the promise would never settle.
        worker.addEventListener('error', event => reject(new Error(event.message || 'image worker failed')))
      })
      worker.postMessage({ job, input }, [port2])
      return answer as ReturnType<ScanJobs[Job]>
    },
    close: () => worker.terminate(),
  }
}

async function withDesk(file: Blob, turns: number): Promise<Blob> {
  const desk = openImageDesk()
  try {
    return await desk.run('turned', { file, turns })
  } finally {
    desk.close()
  }
}

/** An image as large as a page may be, upright. */
export const normalizePageJpeg = (page: Blob): Promise<Blob> => withDesk(page, 0)
export const rotatePageJpeg = (page: Blob, turns = 1): Promise<Blob> => withDesk(page, turns)
