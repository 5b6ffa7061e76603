/*
 * Holds the data processing agreement between a company that subscribes and the publisher, as a
 * list of sections in Arabic and English. The list is plain data: legalDocs numbers the headings
 * by position and the page shows one language at a time. The order of the entries is therefore the
 * order of the clauses, from the roles of both sides through duties, sub-processors and deletion
 * to the audit. No clause refers to another by number, so one can be inserted without mending
 * references.
 */
import { legalSection } from './legalSection'

/**
 * Both languages state the same duties, and nothing but a reader can tell when they drift apart:
 * the test counts sections and looks at the alphabet, not the meaning. Some sentences describe the
 * product: the Excel copy from the settings screen leaves out PINs, login data and photos, and the
 * administrator can look through an audit log. A change to that export or log has to be carried
 * over here. The roles in the first section agree with the opening of the privacy policy, where
 * the company is likewise controller of what it enters.
 */
export const DATA_PROCESSING = [
  legalSection(
    'الأدوار',
    'Roles',
    'المنشأة هي جهة التحكم في البيانات الشخصية التي تُدخلها، ونحن جهة المعالجة. نعالج بيانات موظفيها وعملائها ومورديها وغيرهم طوال مدة الاشتراك، لغرض واحد هو تشغيل الخدمة التي اشتركت فيها ودعمها. والمنشأة مسؤولة عن وجود سند نظامي لكل ما تُدخله، ولا سيما البيانات الحساسة كالبيانات الصحية.',
    'The company is the controller of the personal data that it enters, and we are the processor. We process data about its employees, customers, suppliers and others while it subscribes, for one purpose: to run and support the service that it subscribed to. The company makes sure that there is a lawful basis for everything it enters, sensitive data such as health data above all.',
  ),
  legalSection(
    'التزامات جهة المعالجة',
    'Our obligations as processor',
    'نعالج البيانات وفق تعليمات المنشأة التي تعطيها باستخدام الخدمة أو كتابةً، ونُلزم من يطّلع عليها من فريقنا بالسرية، ونطبق تدابير حماية تناسب خطورتها، ونعين المنشأة على الإجابة عن طلبات أصحاب البيانات. وإذا علمنا بتسرّب يمس بياناتها أبلغناها دون تأخير بما نعرفه لتفي بواجب الإبلاغ في مواعيده النظامية.',
    'We process data on the company’s instructions, given by using the service or in writing. We bind those of our team who see it to secrecy, protect it as its sensitivity demands, and help the company to answer the requests of the people concerned. When we learn of a breach that touches its data, we tell the company without delay what we know, so that it can meet the legal deadlines for reporting.',
  ),
  legalSection(
    'جهات المعالجة الفرعية',
    'Sub-processors',
    'نستعين بمزوّد استضافة يشغّل قاعدة البيانات والدخول وحفظ الملفات، وتوافق المنشأة على ذلك بقبول هذه الاتفاقية. نُلزم كل جهة فرعية بحماية لا تقل عما التزمنا به ونبقى مسؤولين عن عملها. وقبل إضافة جهة أخرى أو استبدالها نبلغ المنشأة، ولها أن تعترض أو تنهي الاشتراك.',
    'We use a hosting provider that runs the database, sign-in and file storage; by accepting this agreement the company agrees to that. We bind every sub-processor to protect the data no less than we do, and remain responsible for its work. Before we add or replace one we tell the company, which may object or end its subscription.',
  ),
  legalSection(
    'إعادة البيانات وحذفها',
    'Return and deletion',
    'تستطيع المنشأة في أي وقت تنزيل نسخة كاملة من سجلاتها في ملف Excel من شاشة الإعدادات، ولا تتضمن النسخة رموز PIN ولا بيانات الدخول ولا الصور. وعند انتهاء الاشتراك نحذف بياناتها بناءً على طلبها الكتابي بعد أن تأخذ نسختها، إلا ما يوجب النظام الاحتفاظ به، وتزول النسخ الاحتياطية مع انقضاء مدتها.',
    'At any time the company can download a full copy of its records as an Excel workbook from the settings screen; PINs, login data and photos are not part of it. When the subscription ends we delete the company’s data on its written request, once it has taken its copy, except for what the law obliges us to keep. Backup copies go as their retention time ends.',
  ),
  legalSection(
    'التدقيق',
    'Audit',
    'نزوّد المنشأة عند طلبها بالمعلومات اللازمة لإثبات التزامنا بهذه الاتفاقية. ولها أن تدقق، بنفسها أو عبر مدقق يلتزم بالسرية، بعد إشعار كتابي معقول وبما لا يكشف بيانات منشآت أخرى ولا يعطل الخدمة. كما يتيح سجل التدقيق داخل النظام لمدير المنشأة مراجعة ما غيّره مستخدموها.',
    'On request we give the company the information that shows how we keep to this agreement. The company may carry out an audit, itself or through an auditor bound to secrecy, after reasonable written notice and without exposing other companies’ data or disrupting the service. The audit log inside the service also lets the company’s administrator review what its users changed.',
  ),
]
