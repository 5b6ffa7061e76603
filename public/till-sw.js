// Opens the offline till without a network.
importScripts('/keep-page.js')
self.keepPage({ page: '/till', files: '/till-files.json', kept: 'navo-till-' })
