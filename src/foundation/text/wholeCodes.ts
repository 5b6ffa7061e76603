import { Children, cloneElement, createElement, Fragment, isValidElement, type ReactNode } from 'react'
import { CODES, hasParts } from './ltr'

const CODE = new RegExp(`(${CODES.source})`, 'gi')

/**
 * Dates and numbers of documents among words, each in its order and on one line, also where something is drawn around the
 * words. What a component draws, it keeps whole itself.
 */
export function wholeCodes(content: ReactNode): ReactNode {
  if (typeof content === 'string') {
    const parts = hasParts(content) ? [content] : content.split(CODE)
    const whole = (code: string) => createElement('bdi', { dir: 'ltr', className: 'whitespace-nowrap' }, code)
    return parts.length === 1
      ? content
      : createElement(Fragment, null, ...parts.map((part, at) => (at % 2 ? whole(part) : part)))
  }
  if (Array.isArray(content)) return Children.map(content, wholeCodes)
  if (!isValidElement<{ children?: ReactNode }>(content)) return content
  const { type, props } = content
  const isDrawnHere = typeof type === 'string' || type === Fragment
  return isDrawnHere && props.children ? cloneElement(content, {}, wholeCodes(props.children)) : content
}
