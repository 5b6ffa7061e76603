// Opens the employees' page without a network.
importScripts('/keep-page.js')
self.keepPage({ page: '/m', files: '/m/files.json', kept: 'navo-m-' })
