/** "1 / 4" at the foot of every page, in this order also on Arabic paper. */
export const PAGE_COUNTER = `@bottom-center {
  content: "\\2066" counter(page) " / " counter(pages) "\\2069"; font: 9px Tahoma, sans-serif; color: #64748b;
}`

/**
 * Browsers shrink a page whose content is too wide for the paper, but only one that runs left to right: of any other
 * Chromium cuts off what lies beyond. So the printed page does, and what is on it runs as its language does. The last
 * pixel at the right would be cut off of every page.
 */
export const pageThatShrinks = (content: string): string => `
@media print { html, body { direction: ltr; } body { padding-right: 1px; } }
[dir=rtl] ${content} { direction: rtl; }
${content} { width: min-content; min-width: 100%; }`

/** The end of a paper, such as its signatures, takes the last rows above it along to a new page: none holds it alone. */
export const endWithRows = (end: string) => `
tr:nth-last-child(-n + 3), ${end} { break-before: avoid; }`

/** The look of printed reports. The class names are also there for callers' own markup. */
export const REPORT_CSS = `
@page { size: A4 __ORIENT__; margin: 10mm 10mm 14mm; ${PAGE_COUNTER} }
* { box-sizing: border-box; }
html { print-color-adjust: exact; -webkit-print-color-adjust: exact; }
body { margin: 0; font: 11.5px/1.5 Tahoma, "Segoe UI", Arial, sans-serif; color: #1e293b; }
h1, h2, h3, p { margin: 0; }

/* Names, codes and numbers of both languages meet everywhere: each text finds its own direction. */
b, td, th, h1, h2, h3, .sub, .cap, .lh-sub { unicode-bidi: plaintext; }
.rp { text-align: left; }
[dir=rtl] .rp { text-align: right; }

${pageThatShrinks('.rp')}
${endWithRows('.notes, .sign, .rfoot')}

.lh { display: flex; align-items: center; gap: 14px; padding-bottom: 10px; border-bottom: 2px solid #4a2fe0; }
.lh-id { display: flex; align-items: center; gap: 12px; flex: 1; min-width: 0; }
.lh-logo { max-width: 130px; height: 56px; object-fit: contain; }
.ph { display: grid; place-items: center; flex: none; width: 48px; height: 48px; border-radius: 10px;
  background: #4a2fe0; color: #fff; font-size: 22px; font-weight: bold; }
.lh-co { font-size: 16px; font-weight: bold; line-height: 1.35; color: #2a1b9a; overflow-wrap: anywhere; }
.lh-sub { font-size: 11px; color: #64748b; }
.lh-meta { max-width: 45%; font-size: 10px; line-height: 1.7; color: #475569; }

.band { display: flex; align-items: flex-end; justify-content: space-between; gap: 16px; margin: 14px 0 10px; }
.band h1 { font-size: 18px; line-height: 1.35; color: #0f172a; }
.band .sub { color: #64748b; overflow-wrap: anywhere; }
.band .no { flex: none; font-size: 10.5px; color: #64748b; }
.band .no b { color: #1e293b; }

.flt { display: flex; flex-wrap: wrap; gap: 2px 18px; margin-bottom: 10px; padding: 6px 10px;
  border-radius: 6px; background: #f5f3ff; color: #475569; }
.flt b { color: #1e293b; }

.parties { display: flex; gap: 10px; margin-bottom: 10px; }
.party { flex: 1; min-width: 0; padding: 8px 10px; border: 1px solid #e2e8f0; border-radius: 6px; break-inside: avoid; }
.party h3 { margin-bottom: 3px; font-size: 11px; color: #4a2fe0; }
.party p { color: #64748b; overflow-wrap: anywhere; }
.party b { color: #1e293b; }

.kpis { display: grid; grid-template-columns: repeat(auto-fit, minmax(150px, 1fr)); gap: 8px; margin-bottom: 12px; }
.kpi { min-width: 0; break-inside: avoid; padding: 7px 10px; border: 1px solid #e2e8f0; border-top: 3px solid #4a2fe0;
  border-radius: 6px; }
.kpi small { display: block; font-size: 10px; color: #64748b; }
.kpi b { display: block; direction: ltr; unicode-bidi: isolate; font-size: 14px; font-variant-numeric: tabular-nums; }
.kpi.bad { border-top-color: #be123c; }
.kpi.good { border-top-color: #047857; }
.kpi.warn { border-top-color: #d97706; }
.kpi.bad b { color: #be123c; }
.kpi.good b { color: #047857; }

.sec { margin: 14px 0 5px; font-size: 13px; color: #2a1b9a; break-after: avoid; }
.cap { margin: -3px 0 6px; font-size: 10.5px; color: #64748b; break-after: avoid; }

table { width: 100%; border-collapse: collapse; margin-bottom: 12px; }
thead { display: table-header-group; }
tr { break-inside: avoid; }
th, td { padding: 4px 7px; border: 1px solid #e2e8f0; text-align: inherit; vertical-align: top; }
th { background: #ede9fe; color: #2a1b9a; font-weight: bold; vertical-align: bottom; }
td { overflow-wrap: break-word; }
td.long { min-width: 120px; overflow-wrap: anywhere; }
tbody tr:nth-child(even) td { background: #fafaff; }
th.n, td.n { text-align: right; }
td.n { direction: ltr; unicode-bidi: isolate; white-space: nowrap; font-variant-numeric: tabular-nums; }
th.c, td.c { text-align: center; }
td.idx { width: 1%; text-align: center; color: #64748b; white-space: nowrap; }
td.neg { color: #be123c; }
td.muted { color: #64748b; text-decoration: line-through; }
td.one, bdi[dir=ltr] { white-space: nowrap; }
td.strong { font-weight: bold; }
tbody tr.open td, tbody tr.close td { background: #f5f3ff; font-weight: bold; }
tbody tr.tot td { background: #4a2fe0; border-color: #4a2fe0; color: #fff; font-weight: bold; }
tbody tr.grp td { background: #dce8fb; font-weight: bold; }
tbody tr.sub td { background: #f1f5f9; font-weight: bold; }
td.empty { padding: 18px; text-align: center; color: #64748b; }

.notes { margin-bottom: 12px; padding: 8px 10px; border-radius: 6px; background: #f8fafc; color: #475569;
  break-inside: avoid; }
.sign { display: flex; justify-content: space-around; gap: 28px; margin-top: 44px; break-inside: avoid; }
.sign div { flex: 1; max-width: 200px; padding-top: 5px; border-top: 1px solid #94a3b8; text-align: center; color: #475569; }
.rfoot { display: flex; justify-content: space-between; gap: 14px; margin-top: 18px; padding-top: 6px;
  border-top: 1px solid #e2e8f0; font-size: 9.5px; color: #64748b; break-inside: avoid; }

@media screen {
  .printing .later { display: none; }
  body { padding: 24px 12px; background: #e2e8f0; }
  .rp { min-width: min(100%, 1100px); margin: 0 auto 24px; padding: 28px 32px; background: #fff; box-shadow: 0 2px 14px #0f172a26; }
}
`
