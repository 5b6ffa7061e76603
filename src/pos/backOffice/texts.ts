import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** The texts around the screens for registers, and those of their figures: Arabic, English. */
export const backOfficeText = moduleTexts({
  title: ['إدارة نقاط البيع', 'POS management'],
  subtitle: [
    'نقاط بيع متعددة بأكواد متسلسلة وصلاحيات، وتقارير يومية وشهرية، ومطابقة الإيراد المتوقع إيداعه مع الإيداع البنكي الفعلي.',
    'Multiple registers with sequential codes and permissions, daily and monthly reports, and expected vs actual bank deposits.',
  ],
  rep: ['التقارير', 'Reports'],
  dep: ['الإيداع البنكي', 'Bank deposits'],
  lab: ['الملصقات', 'Labels'],
  hw: ['الأجهزة', 'Devices'],
  set: ['الإعداد', 'Setup'],
  active_registers: ['نقاط فعّالة', 'Active registers'],
  branches: ['فروع بها نقاط بيع', 'Branches with registers'],
  grants: ['صلاحيات ممنوحة', 'Access grants'],
  pos_register_access_granted: [
    'هذا الموظف لديه صلاحية على هذه النقطة بالفعل. عدّلها بدل إضافة جديدة.',
    'This employee already has access to this register. Edit it instead.',
  ],
  has_barcode: ['للصنف باركود من قبل، أو حُذف.', 'The item has a barcode already, or was deleted.'],
  deposit_decided: ['سبق البتّ في هذا الإيداع.', 'This deposit was already decided on.'],
  register_in_use: [
    'على نقطة البيع {value} وردية مفتوحة. أغلقها أولاً ثم أوقف النقطة.',
    'Register {value} has an open shift. Close it first, then turn the register off.',
  ],
})

addRefusals(backOfficeText, 'pos_register_access_granted', 'register_in_use', 'deposit_decided', 'has_barcode')
