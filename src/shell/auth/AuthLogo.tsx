import type { ComponentProps } from 'react'
import { BrandLogo } from '../../foundation/kit/brand'

/** The brand logo of the pages before the workspace. */
export function AuthLogo({ h = 48, testId = 'auth-logo', ...look }: ComponentProps<typeof BrandLogo>) {
  return <BrandLogo h={h} testId={testId} {...look} />
}
