/*
 * Shows one open position in a dialog: its facts in rows, then its longer texts, then the button
 * to apply. Nothing is loaded or saved here; the position comes in as a prop, and applying and
 * closing are left to the caller's callbacks.
 */
import { formatHubDate } from '../../foundation/collaboration/hubDates'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Facts } from '../../foundation/kit/Facts'
import { dialogBarCls, primaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { OpenVacancy } from '../useHubCards'

interface VacancyDetailsProps {
  vacancy: OpenVacancy
  /**
   * The salary row gets null when this is false, and also when no salary was stored or it is 0.
   */
  seesSalary: boolean
  /**
   * Pressing the button does nothing but call this, so closing the dialog afterwards is up to the
   * caller.
   */
  onApply: () => void
  onClose: () => void
}

/** All that is said of an open position. */
export function VacancyDetails({ vacancy, seesSalary, onApply, onClose }: VacancyDetailsProps) {
  const { t, lang } = useLanguage()
  // Whatever was left empty travels on as it is: the type is translated and the closing date
  // formatted just when there is a value, because a key such as `ss_job_t_null` has no meaning.
  const { id, employment_type, closing_date, target_salary, requirements, description } = vacancy
  return (
    <Modal open title={<bdi>{vacancy.job_title}</bdi>} onClose={onClose}>
      <div data-testid={`vac-details-${id}`} className="grid gap-4">
        <Facts
          rows={[
            [t('vac_department'), vacancy.department],
            [t('ss_f_section'), vacancy.section],
            [t('ss_job_location'), vacancy.location],
            [t('ss_job_type'), employment_type && t(`ss_job_t_${employment_type}`)],
            [t('ss_job_count'), vacancy.vacancies_count],
            [t('ss_job_closing'), closing_date && formatHubDate(closing_date, lang)],
            [t('ss_job_experience'), vacancy.experience],
            [t('ss_job_education'), vacancy.education],
            [t('vac_skills'), vacancy.skills],
            [t('vac_salary'), seesSalary && target_salary ? SAR(target_salary) : null],
          ]}
        />
        {[requirements, description].map(
          text =>
            text && (
              <p key={text} dir="auto" className="whitespace-pre-wrap break-words text-slate-800 text-sm leading-6">
                {text}
              </p>
            ),
        )}
      </div>
      <div className={dialogBarCls}>
        <button type="button" data-testid={`vac-details-apply-${id}`} onClick={onApply} className={primaryBtnCls}>
          {t('vac_apply')}
        </button>
      </div>
    </Modal>
  )
}
