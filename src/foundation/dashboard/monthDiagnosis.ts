type Tone = 'good' | 'info' | 'warn'

export interface DiagnosisRule {
  id: string
  tone: Tone
  text: string
  detail?: string
}

export interface DiagnosisDriver<Key extends string = string> {
  key: Key
  label: string
  prev: number
  cur: number
  /** What it did to the net result. */
  contribution: number
}

/** Why a month came to another result than the one before. */
export interface MonthDiagnosis {
  headline: { tone: Tone; text: string; detail?: string }
  rules: DiagnosisRule[]
  /** What moved the result most comes first. */
  drivers: DiagnosisDriver[]
  /** What the result changed by. */
  delta: number
}
