/*
 * Builds the terms of service as one list of sections, each given to legalSection in Arabic and in
 * English. The publisher's details are put into the first and the last section while the module
 * loads, so TERMS is a finished constant that takes no arguments and knows nothing of the reader's
 * language. The text makes promises about versions: acceptance is stored with the version
 * accepted, and a change carries a new one. An edit here, or to a publisher detail quoted here,
 * therefore belongs together with a new TERMS_VERSION, or two different texts would go by the same
 * version.
 */
import { legalSection } from './legalSection'
import { LEGAL_PUBLISHER } from './publisher'

/**
 * The registration number and the VAT number serve both languages, while name, address and email
 * each have an English twin, so a correction to one of those has to be made in both fields. The
 * Arabic text uses the plain names and the English text those ending in En. The values are read
 * once, at import, and go into template strings as they are: a field that was undefined would
 * appear in the contract as the word "undefined", not as a gap.
 */
const { name, nameEn, cr, vat, address, addressEn, email, emailEn } = LEGAL_PUBLISHER

/**
 * Each call takes the Arabic heading, the English heading, the Arabic text and the English text,
 * in that order; all four are strings, so the compiler can't notice two that were swapped. The
 * first section defines "we" and "you", on which the later ones rely, so it has to stay first.
 * Only the first and last sections use backticks, because they quote the publisher; a placeholder
 * written into one of the single-quoted texts would be printed literally. Several sentences
 * describe how the product behaves, such as the Excel copy, the absence of automatic charges and
 * the unsaved card details, and must change along with that behaviour.
 */
export const TERMS = [
  legalSection(
    'التعريفات والقبول',
    'Definitions and acceptance',
    `هذه الشروط اتفاق بين ${name} (سجل تجاري رقم ${cr}، رقم ضريبي ${vat})، مشغّلة نظام NAVO ERP («نحن»)، والمنشأة التي تفتح حساباً فيه («أنتم»). من يفتح الحساب يقرّ بأنه مخوّل بإلزام المنشأة. يتم القبول بوضع علامة الموافقة عند التسجيل، ونحفظ معه رقم إصدار الشروط ووقت الموافقة.`,
    `These terms are an agreement between ${nameEn} (commercial registration ${cr}, VAT number ${vat}), which operates NAVO ERP (“we”), and the company that opens an account in it (“you”). Whoever opens the account confirms that they may bind the company. You accept by ticking the box at sign-up; we keep the version that you accepted and the time.`,
  ),
  legalSection(
    'الخدمة',
    'The service',
    'نظام NAVO ERP خدمة مستضافة لإدارة أعمال المنشآت في المملكة العربية السعودية: الفواتير والمبيعات والمخزون والمشتريات والحسابات والموظفين وما يتصل بها. يُعدّ النظام التقارير من البيانات التي تُدخلونها، وهو لا يحل محل المحاسب القانوني أو المستشار الضريبي أو النظامي؛ فراجعوا القوائم والإقرارات مع مختص مرخّص قبل تقديمها لأي جهة.',
    'NAVO ERP is a hosted service for running a company in Saudi Arabia: invoices, sales, stock, purchasing, accounts, employees and what belongs to them. It prepares its reports from the data that you enter. It does not replace a certified accountant or a tax or legal adviser, so have statements and returns reviewed by a licensed professional before you submit them to anybody.',
  ),
  legalSection(
    'الحساب والمستخدمون',
    'Your account and its users',
    'أنتم من يقرر من يدخل إلى حساب المنشأة وما يراه كل موظف وما يعتمده. حافظوا على سرية كلمات السر ورموز PIN، وأوقفوا دخول من يترك العمل، وأبلغونا فوراً إذا اشتبهتم في دخول غير مصرّح به. ما يُنفَّذ بحسابات مستخدميكم يُعدّ صادراً عنكم ما لم يكن سببه خطأ منا.',
    'You decide who signs in to the company’s account and what each employee may see and approve. Keep passwords and PINs secret, switch off the logins of those who leave, and tell us at once if you suspect that somebody got in without permission. What is done with your users’ logins counts as done by you, unless a fault of ours caused it.',
  ),
  legalSection(
    'الاستخدام المقبول',
    'Acceptable use',
    'تستخدمون الخدمة في أعمال نظامية فقط. ولا يجوز إصدار فواتير صورية، ولا إدخال بيانات أشخاص دون سند نظامي، ولا محاولة الوصول إلى بيانات منشآت أخرى أو تجاوز الصلاحيات، ولا تعطيل الخدمة أو إثقالها عمداً.',
    'You use the service for lawful business only. Issuing sham invoices, entering data about people without a lawful basis, trying to reach other companies’ data or to get around rights, and deliberately disrupting or overloading the service are not allowed.',
  ),
  legalSection(
    'الأسعار والفواتير',
    'Prices and invoices',
    'الأسعار بالريال السعودي وفق العرض الذي قبلتموه، ويُبيَّن فيه ما إذا كانت شاملة ضريبة القيمة المضافة. نصدر لكم فاتورة ضريبية عن كل اشتراك وفق نظام ضريبة القيمة المضافة. لا يخصم النظام أي مبلغ تلقائياً ولا يحفظ بيانات بطاقات الدفع. وأي تغيير في السعر يسري من مدة الاشتراك التالية، ونبلغكم به قبل بدايتها.',
    'Prices are in Saudi riyals as in the offer that you accepted, which says whether VAT is included. We issue a tax invoice for every subscription under the VAT Law. The service charges nothing automatically and stores no card details. A new price applies from the next subscription period, and we tell you before it begins.',
  ),
  legalSection(
    'التزاماتكم الضريبية والمحاسبية',
    'Your tax and accounting duties',
    'تصدر الفواتير باسم منشأتكم، وأنتم مسؤولون عن صحة بيانات التسجيل ونسب الضريبة، وعن استيفاء متطلبات الفوترة الإلكترونية التي تحددها هيئة الزكاة والضريبة والجمارك لمنشأتكم، وعن تقديم الإقرارات في مواعيدها؛ فالنظام لا يقدّمها عنكم. احتفظوا بسجلاتكم المدد التي تفرضها الأنظمة، ومنها ست سنوات على الأقل لسجلات ضريبة القيمة المضافة.',
    'Invoices are issued in your company’s name. You are responsible for correct registration details and tax rates, for the e-invoicing requirements that the Zakat, Tax and Customs Authority sets for your company, and for filing returns on time: the service does not file them for you. Keep your records for as long as the law requires, which for VAT records is at least six years.',
  ),
  legalSection(
    'بياناتكم',
    'Your data',
    'البيانات التي تُدخلونها ملك لكم. نعالجها لتشغيل الخدمة ودعمكم ولما يوجبه النظام، ولا نبيعها. يستطيع مدير الحساب تنزيل نسخة كاملة منها في ملف Excel من شاشة الإعدادات. وتوضح سياسة الخصوصية واتفاقية معالجة البيانات كيف نتعامل مع البيانات الشخصية، وهما جزء من هذه الشروط.',
    'The data that you enter is yours. We process it to run the service, to support you and where the law requires it, and we do not sell it. The account’s administrator can download a full copy as an Excel workbook from the settings screen. The Privacy Policy and the Data Processing Agreement say how we treat personal data, and are part of these terms.',
  ),
  legalSection(
    'الملكية الفكرية',
    'Intellectual property',
    'برمجيات NAVO ERP وتصاميمها واسمها وشعارها مملوكة لنا أو مرخّصة لنا. نمنحكم مدة اشتراككم حق استخدامها لأعمال منشأتكم، وهو حق غير حصري ولا يُنقل إلى غيركم. ولا ينشأ لنا أي حق في شعاركم أو مستنداتكم أو محتواكم سوى ما يلزم لعرضها لكم.',
    'The software, designs, name and logo of NAVO ERP belong to us or are licensed to us. While you subscribe, you may use them for your company’s business; this right is not exclusive and cannot be passed on. We gain no right to your logo, documents or content beyond what is needed to show them to you.',
  ),
  legalSection(
    'الإيقاف والإنهاء',
    'Suspension and termination',
    'يمكنكم إنهاء الاشتراك متى شئتم وفق سياسة الإلغاء والاسترداد. ولنا أن نوقف الدخول إذا خولفت هذه الشروط مخالفة جوهرية، أو هدد استخدام الحساب أمن الخدمة، أو تأخر سداد المستحقات بعد التذكير بها. نبلغكم بالسبب مسبقاً ما لم يمنع ذلك خطر عاجل أو أمر نظامي، ونتيح لكم أخذ نسخة من بياناتكم ما لم يمنع النظام ذلك.',
    'You can end your subscription at any time under the Cancellation and Refund Policy. We may suspend access when these terms are seriously breached, when the account’s use endangers the service, or when fees remain unpaid after a reminder. We tell you the reason beforehand unless an urgent danger or a lawful order prevents it, and let you take a copy of your data unless the law forbids it.',
  ),
  legalSection(
    'المسؤولية والنظام الواجب التطبيق',
    'Liability and governing law',
    'نشغّل الخدمة بعناية المهني الحريص، ولا نضمن خلوّها من الانقطاع أو الخطأ. لا تتجاوز مسؤوليتنا عن الأضرار خلال أي اثني عشر شهراً ما دفعتموه من رسوم عنها، ولا يسري هذا الحد على الغش أو الخطأ الجسيم أو ما لا يجيز النظام الحد منه. تخضع هذه الشروط لأنظمة المملكة العربية السعودية، وتختص محاكمها بما لا يُحل ودياً.',
    'We run the service with professional care, but cannot promise that it is free of interruptions or errors. Our liability for damage in any twelve months is limited to the fees that you paid for them. The limit does not apply to fraud, gross negligence or anything that the law does not allow to be limited. The laws of Saudi Arabia govern these terms, and its courts decide what cannot be settled amicably.',
  ),
  legalSection(
    'التعديلات والتواصل',
    'Changes and contact',
    `يحمل كل تعديل رقم إصدار جديداً يظهر أعلى هذه الصفحة. وإذا مسّ التعديل حقوقكم أو التزاماتكم أبلغنا صاحب الحساب قبل سريانه، ولكم إنهاء الاشتراك إن لم تقبلوه. للمراسلات القانونية: ${email}، ${address}.`,
    `Every change carries a new version, shown at the top of this page. When a change affects your rights or duties we tell the account’s owner before it applies, and you may end the subscription if you do not accept it. For legal correspondence: ${emailEn}, ${addressEn}.`,
  ),
]
