import { cleanup, configure } from '@testing-library/react'
import { afterEach } from 'vitest'

// Screens under test import the client; whoever needs answers stands in for `fetch`.
window.__NAVO_BACKEND__ = { url: 'http://backend.test', anonKey: 'anon' }

// jsdom lays nothing out, so everything in it counts as visible.
Element.prototype.checkVisibility ??= () => true
Element.prototype.scrollIntoView ??= () => {}
window.scrollTo = () => {}

// A busy machine fetches a screen's code late.
configure({ asyncUtilTimeout: 10_000 })

afterEach(cleanup)
