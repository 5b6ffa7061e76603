/*
 * Adds the types of two JSON columns to the backend's interface by declaration merging.
 */
import type { CardStyle } from './cardStyle'
import type { AdDesign } from './design'

declare module '../backend/jsonColumns' {
  interface JsonColumns {
    'ads.design': AdDesign
    'offer_cards.style': CardStyle
  }
}
