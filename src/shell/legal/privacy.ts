/*
 * Holds the privacy policy as a list of bilingual sections, with the publisher's name and mailbox
 * put in where the text needs them. It begins by dividing the data in two: for account owners and
 * visitors the publisher is the controller, for what companies enter it only processes on their
 * behalf. The later sections build on that division as they go through collection, use,
 * recipients, place, retention and rights, and end with what the browser keeps. As with the other
 * numbered documents, legalDocs puts the numbers before the headings, following the order of the
 * list.
 */
import { legalSection } from './legalSection'
import { LEGAL_PUBLISHER } from './publisher'

/**
 * The plain names are Arabic and those ending in En are English. Mixing them up would put Arabic
 * letters into an English text, which the test of languages refuses. The names are used in the
 * first section and the mailbox in the eighth, 'Your rights'. Those two sections are written with
 * backticks so that the values are filled in; the others are ordinary strings, where a ${...}
 * would be shown to the reader as it stands. The values are read when the module loads, so the
 * sentences are complete before the page renders.
 */
const { name, nameEn, email, emailEn } = LEGAL_PUBLISHER

/**
 * Many sentences promise how the service behaves, so a feature can make them untrue: an analytics
 * tool would contradict 'no advertising cookies or trackers', offers chosen by user would
 * contradict 'the same for everybody', and a new outside service called from the browser belongs
 * under 'Who receives data'. Anything new kept on the device belongs in the last section, which
 * also warns what clearing the browser erases. The division of roles decides who answers a
 * request: an employee who wants a copy of their attendance records asks the employer first, an
 * account owner writes to the mailbox. The Data Processing Agreement is named by its title, typed
 * out here, so renaming it in LEGAL_TITLES means changing both languages of the first section too.
 */
export const PRIVACY = [
  legalSection(
    'المسؤول عن بياناتكم ونطاق السياسة',
    'Who is responsible, and what this policy covers',
    `${name} هي جهة التحكم في بيانات أصحاب الحسابات وزوار صفحات NAVO ERP، وفق نظام حماية البيانات الشخصية في المملكة العربية السعودية. أما ما تُدخله المنشآت من بيانات موظفيها وعملائها ومورديها فالمنشأة هي جهة التحكم فيه، ونحن نعالجه نيابةً عنها وفق اتفاقية معالجة البيانات.`,
    `${nameEn} is the controller of the data of account owners and of visitors to the pages of NAVO ERP, under the Personal Data Protection Law of Saudi Arabia. For the data that companies enter about their employees, customers and suppliers, the company is the controller, and we process it on its behalf under the Data Processing Agreement.`,
  ),
  legalSection(
    'البيانات التي نجمعها',
    'What we collect',
    'عند التسجيل نطلب الاسم الكامل واسم المنشأة ومجال عملها والبريد الإلكتروني ورقم الجوال وكلمة السر، ونحفظ إصدار الشروط المقبول ووقت قبوله. وأثناء الاستخدام نسجّل أوقات الدخول، وتحفظ خوادم الاستضافة سجلات تقنية مثل عنوان الإنترنت (IP). وإذا تعطلت صفحة أُرسل إلينا نص الخطأ ومسار الصفحة لإصلاحه.',
    'At sign-up we ask for your full name, the company’s name and line of business, your e-mail address, mobile number and a password, and we keep the version of the terms that you accepted and when. While you use the service we record sign-in times, and the hosting servers keep technical logs such as the IP address. When a page fails, the text of the error and the page’s path are sent to us so that we can repair it.',
  ),
  legalSection(
    'البيانات التي تحفظها المنشآت',
    'What companies store',
    'قد تحفظ المنشأة في النظام بيانات موظفيها، ومنها الأجور والحسابات البنكية والهويات وسجلات الحضور، وبيانات عملائها ومورديها، وفي العيادات بيانات المرضى. وإذا استخدمت تطبيق الموظفين ومناطق العمل سُجّل موقع الجهاز عند الحضور والانصراف، ولاحظ التطبيق أثناء الدوام الخروج من المنطقة ليسجّل الانصراف، ولا يفعل ذلك في الخلفية إلا بموافقة الموظف. أما البصمة فيتحقق منها الهاتف نفسه ولا تصل إلينا. والمنشأة هي التي تُعلم هؤلاء الأشخاص وتحدد السند النظامي لبياناتهم.',
    'A company may keep data about its employees in the service, including pay, bank accounts, identity documents and attendance, about its customers and suppliers and, in clinics, about patients. Where it uses the employee app with work zones, the device’s position is recorded at check-in and check-out. During work the app notices when an employee leaves the zone, to check them out; in the background it does so only with the employee’s consent. Fingerprints are checked by the phone itself and never reach us. The company informs these people and determines the lawful basis for their data.',
  ),
  legalSection(
    'لماذا نستخدم البيانات',
    'Why we use data',
    'نستخدم بيانات أصحاب الحسابات لتنفيذ الاتفاق معهم: فتح الحساب والدخول إليه واستعادة كلمة السر والدعم، ولحماية الخدمة، وللوفاء بما يوجبه النظام مثل إصدار الفواتير الضريبية. لا نبيع البيانات الشخصية، والعروض التي تظهر في صفحة الدخول واحدة للجميع ولا تُختار بناءً على بياناتكم.',
    'We use the data of account owners to perform our agreement with them: opening the account, signing in, recovering a password and support; to protect the service; and to do what the law requires, such as issuing tax invoices. We do not sell personal data. The offers on the sign-in page are the same for everybody and are not chosen by your data.',
  ),
  legalSection(
    'من يتلقى البيانات',
    'Who receives data',
    'تُحفظ البيانات لدى مزوّد الاستضافة الذي يشغّل قاعدة البيانات والدخول وحفظ الملفات والبريد. وتتصل بعض الصفحات مباشرةً بخدمات خارجية فيصلها عنوان الإنترنت لجهازكم: خدمة التحقق الأمني في نماذج الدخول إذا كانت مفعّلة، والخرائط عند عرض مناطق العمل، وخطوط العروض. ولا يُفتح واتساب أو خدمات الاجتماعات المرئية إلا إذا اخترتموها. ونفصح للجهات المختصة عما يوجبه النظام فقط.',
    'Data is kept by the hosting provider that runs the database, sign-in, file storage and mail. Some pages contact outside services directly, which then see your device’s IP address: the security check of the sign-in forms where it is switched on, maps when work zones are shown, and the typefaces of offers. WhatsApp and video meeting services open only when you choose them. We disclose to authorities only what the law requires.',
  ),
  legalSection(
    'مكان الحفظ والنقل خارج المملكة',
    'Where data is kept, and transfers abroad',
    'تُستضاف البيانات في [موقع الاستضافة]. ولا تُنقل البيانات الشخصية خارج المملكة أو يُفصح عنها لجهة خارجها إلا وفق الشروط التي يضعها نظام حماية البيانات الشخصية ولائحة نقل البيانات، وبالقدر اللازم لتشغيل الخدمة.',
    'Data is hosted in [hosting location]. Personal data is transferred or disclosed outside the Kingdom only under the conditions of the Personal Data Protection Law and its regulation on transfers, and only as far as running the service requires.',
  ),
  legalSection(
    'الحماية ومدة الاحتفاظ',
    'Security and retention',
    'تُفصل بيانات كل منشأة عن غيرها داخل قاعدة البيانات، وتُحفظ كلمات السر ورموز PIN مشفّرة بطريقة لا تسمح باسترجاعها، ولا تظهر الأجور والهويات إلا لمن مُنح الاطلاع عليها. نحتفظ ببيانات الحساب ما دام قائماً، ثم نحذفها إلا ما يوجب النظام الاحتفاظ به كالفواتير الضريبية. وإذا وقع تسرّب يضر بكم أبلغنا الهيئة السعودية للبيانات والذكاء الاصطناعي وأبلغناكم وفق النظام.',
    'Each company’s data is kept apart from all others’ within the database, passwords and PINs are stored only as hashes that cannot be turned back, and pay and identity documents show only to those who were granted it. We keep account data while the account exists and then delete it, except for what the law obliges us to keep, such as tax invoices. Should a breach put you at risk, we notify the Saudi Data and AI Authority and you, as the law requires.',
  ),
  legalSection(
    'حقوقكم',
    'Your rights',
    `لكم أن تعرفوا كيف نستخدم بياناتكم، وأن تطلعوا عليها وتحصلوا على نسخة منها، وأن تطلبوا تصحيحها أو إتلافها، وأن تسحبوا موافقتكم. راسلونا على ${email} ونجيبكم خلال ثلاثين يوماً. إن كانت بياناتكم لدى منشأة تستخدم النظام فوجّهوا الطلب إليها أولاً. ولكم أن تشتكوا إلى الهيئة السعودية للبيانات والذكاء الاصطناعي.`,
    `You may learn how we use your data, see it and get a copy, ask for it to be corrected or destroyed, and withdraw your consent. Write to ${emailEn} and we answer within thirty days. If a company that uses the service holds your data, ask that company first. You may also complain to the Saudi Data and AI Authority.`,
  ),
  legalSection(
    'التخزين في المتصفح',
    'Browser storage',
    'يحفظ المتصفح على جهازكم ما تحتاجه الخدمة لتعمل: جلسة الدخول واللغة وتفضيلات العرض، ومبيعات نقطة البيع التي تمت دون اتصال إلى أن تُرفع، ومفتاح الجهاز في تطبيق الموظفين وما يُنشأ فيه من ملاحظات ومستندات ممسوحة وتسجيلات صوتية. لا نستخدم ملفات ارتباط إعلانية أو أدوات تتبع. مسح بيانات المتصفح يُخرجكم من الحساب ويمحو كل ذلك؛ فارفعوا المبيعات واحفظوا الملفات في مكان آخر أولاً.',
    'Your browser keeps on your device what the service needs to work: the sign-in session, the language and display preferences, sales that the till made offline until they are uploaded, and the employee app’s device key with the notes, scans and voice recordings made there. We use no advertising cookies or trackers. Clearing the browser’s data signs you out and erases all of this, so upload the sales and save the files elsewhere first.',
  ),
]
