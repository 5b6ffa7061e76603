import { useFigures } from '../../foundation/backend/useFigures'

/** How the company does. Only administrators are told. */
export const useHomeFigures = (isAdmin: boolean) => useFigures('home_figures', isAdmin ? {} : null)
