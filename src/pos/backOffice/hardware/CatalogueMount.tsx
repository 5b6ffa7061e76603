import { useWorkspace } from '../../../foundation/workspace'
import { DeviceCatalogue } from './DeviceCatalogue'

export const CatalogueMount = () => <DeviceCatalogue canManage={useWorkspace().isAdmin} />
