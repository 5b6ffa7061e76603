/*
 * Holds the wording of the contracts tab, Arabic first and English second; blanks such as {name}
 * are filled by the caller through fillTemplate.
 */
import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const contractText = moduleTexts({
  active: ['العقود السارية', 'Active contracts'],
  expiring: ['تنتهي خلال 60 يومًا', 'Expiring in 60 days'],
  expired: ['منتهية', 'Expired'],
  without: ['موظفون بلا عقد', 'Without a contract'],
  renew_asks: [
    'يُجدَّد عقد {name} ({type}، من {from}) 12 شهرًا.',
    'Renews {name}’s contract ({type}, from {from}) by 12 months.',
  ],

  pay_differs: [
    'المسيّر يصرف له {amount} بحسب ملفه. إن تغيّر راتبه فعدّله هناك أيضًا.',
    'Payroll pays {amount}, as in the employee’s record. If the pay has changed, change it there too.',
  ],

  contract_ended: ['لا يُجدَّد عقد منتهٍ أو غير محدد المدة', 'A contract that ended or has no end isn’t renewed'],
})
// Runs on import, so whatever loads contractText also makes this refusal known to the save
// messages.
addRefusals(contractText, 'contract_ended')
