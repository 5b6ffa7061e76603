import type { AttDevice } from '../../foundation/backend/schema'
import type { Bilingual } from '../../foundation/text/language'

type Connector = AttDevice['connector']

/** How punches reach us from a terminal. */
export const DEVICE_CONNECTORS: Record<Connector, { ready: boolean; title: Bilingual; note: Bilingual }> = {
  file_import: {
    ready: true,
    title: { ar: 'استيراد ملف من برنامج الجهاز', en: 'File import from the device software' },
    note: {
      ar: 'يعمل مع كل الماركات الآن: صدّر سجل الحضور CSV/Excel وارفعه.',
      en: 'Works with every brand today: export the attendance log as CSV/Excel and import it.',
    },
  },
  http_push: {
    ready: false,
    title: { ar: 'دفع مباشر من الجهاز (Push/ADMS)', en: 'Direct push from the device (Push/ADMS)' },
    note: {
      ar: 'يحتاج خدمة استقبال (Edge Function) تُنشر بعد موافقتك. الجهاز يرسل البصمات بنفسه عبر الإنترنت.',
      en: 'Needs a receiving service (Edge Function) deployed after your approval. The device sends punches by itself over the internet.',
    },
  },
  branch_agent: {
    ready: false,
    title: { ar: 'برنامج وسيط على كمبيوتر الفرع', en: 'Agent on a branch PC' },
    note: {
      ar: 'برنامج صغير يقرأ الجهاز على الشبكة المحلية ويرسل لـ att_ingest. يُبنى عند وجود عميل.',
      en: 'A small program reads the device on the local network and calls att_ingest. Built when a customer needs it.',
    },
  },
  vendor_cloud: {
    ready: false,
    title: { ar: 'سحابة الشركة المصنّعة', en: "Vendor's cloud" },
    note: {
      ar: 'نقرأ السجلات من واجهة سحابة الشركة بحساب العميل. يحتاج مفاتيح العميل ومراجعة وثائق الشركة.',
      en: "Read logs from the vendor's cloud API with the customer's account. Needs customer keys and the vendor's docs.",
    },
  },
  sdk_pull: {
    ready: false,
    title: { ar: 'سحب عبر SDK', en: 'SDK pull' },
    note: {
      ar: 'يتطلب برنامجًا محليًا بمكتبة الشركة؛ لا يعمل من المتصفح.',
      en: "Needs a local program with the vendor's library; cannot run in a browser.",
    },
  },
}

export const DEVICE_SUPPORT_LEVELS = {
  listed: { ar: 'موثّق عند الشركة (لم يُجرَّب على جهاز)', en: 'Vendor-documented (not tried on a device)' },
  catalogue: { ar: 'شائع: تأكد من المورّد', en: 'Common: confirm with vendor' },
  tested: { ar: 'جُرّب على جهاز حقيقي', en: 'Tried on a real device' },
} satisfies Record<string, Bilingual>

interface DeviceBrand {
  code: AttDevice['brand']
  name: string
  /** The first one is the usual. */
  paths: [Connector, ...Connector[]]
  level: keyof typeof DEVICE_SUPPORT_LEVELS
  note?: Bilingual
}

/** The commonest in Saudi Arabia first, by our estimate. */
export const DEVICE_BRANDS: DeviceBrand[] = [
  {
    code: 'zkteco',
    name: 'ZKTeco (ZKBio, ZKBioTime)',
    level: 'listed',
    paths: ['file_import', 'http_push', 'branch_agent', 'sdk_pull'],
    note: {
      ar: 'الأوسع انتشارًا حسب تقديرنا. بروتوكول Push SDK / ADMS موثّق علنًا.',
      en: 'Most widespread by our estimate. The Push SDK / ADMS protocol is publicly documented.',
    },
  },
  {
    code: 'hikvision',
    name: 'Hikvision (Access control / face terminals)',
    level: 'listed',
    paths: ['file_import', 'branch_agent', 'vendor_cloud'],
    note: {
      ar: 'واجهة ISAPI وHik-Connect موثقة للمطورين الشركاء.',
      en: 'ISAPI and Hik-Connect are documented for partner developers.',
    },
  },
  {
    code: 'suprema',
    name: 'Suprema (BioStar 2)',
    level: 'listed',
    paths: ['file_import', 'branch_agent', 'vendor_cloud'],
    note: { ar: 'BioStar 2 يوفّر REST API موثقًا.', en: 'BioStar 2 provides a documented REST API.' },
  },
  {
    code: 'anviz',
    name: 'Anviz (CrossChex)',
    level: 'listed',
    paths: ['file_import', 'vendor_cloud', 'branch_agent'],
    note: { ar: 'CrossChex Cloud يوفّر API.', en: 'CrossChex Cloud offers an API.' },
  },
  {
    code: 'dahua',
    name: 'Dahua (ASI / access terminals)',
    level: 'catalogue',
    paths: ['file_import', 'branch_agent'],
    note: { ar: 'يُؤكَّد مع المورّد.', en: 'Confirm with the vendor.' },
  },
  {
    code: 'fingertec',
    name: 'FingerTec (TCMS V3)',
    level: 'catalogue',
    paths: ['file_import', 'vendor_cloud'],
    note: { ar: 'برنامج TCMS يصدّر ملفات سجل.', en: 'TCMS software exports log files.' },
  },
  {
    code: 'essl',
    name: 'eSSL / Secureye (ZK-compatible)',
    level: 'catalogue',
    paths: ['file_import', 'http_push'],
    note: {
      ar: 'غالبًا متوافق مع بروتوكول ZKTeco؛ يُتحقق منه.',
      en: 'Often ZKTeco-protocol compatible; to be verified.',
    },
  },
  { code: 'hanvon', name: 'Hanvon', level: 'catalogue', paths: ['file_import', 'branch_agent'] },
  { code: 'virdi', name: 'Virdi (Union Community)', level: 'catalogue', paths: ['file_import', 'sdk_pull'] },
  { code: 'idemia', name: 'IDEMIA (MorphoWave / SIGMA)', level: 'catalogue', paths: ['file_import', 'sdk_pull'] },
  { code: 'hid', name: 'HID / Matrix COSEC', level: 'catalogue', paths: ['file_import', 'vendor_cloud'] },
  {
    code: 'realand',
    name: 'Realand / Granding / generic',
    level: 'catalogue',
    paths: ['file_import'],
    note: { ar: 'ملف سجل فقط.', en: 'Log file only.' },
  },
  {
    code: 'other',
    name: 'Other brand',
    level: 'catalogue',
    paths: ['file_import'],
    note: {
      ar: 'أي جهاز يصدّر ملف سجل يعمل بالاستيراد.',
      en: 'Any device that exports a log file works through import.',
    },
  },
]

export const brandOf = (code: string): DeviceBrand | undefined => DEVICE_BRANDS.find(brand => brand.code === code)

/** The terminals that send by themselves and have been silent for a day. */
export const silentDevices = (devices: readonly AttDevice[], now: number): AttDevice[] =>
  devices.filter(
    ({ active, connector, last_seen }) =>
      active && connector !== 'file_import' && (!last_seen || now - Date.parse(last_seen) > 24 * 3_600_000),
  )
