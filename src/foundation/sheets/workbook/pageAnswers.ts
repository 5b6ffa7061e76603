/** Lets the page answer its user before long work goes on. Timers would do so too, but begin to wait after a few. */
export const pageAnswers = () =>
  new Promise<void>(done => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      done()
    }
    port2.postMessage(null)
  })
