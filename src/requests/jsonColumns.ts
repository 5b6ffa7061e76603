/*
 * Declares the shapes of JSON columns and of procedures' JSON answers around requests, by merging
 * them into the JsonColumns interface of the foundation. A key with a dot names a column of a
 * table or an argument of a procedure; a key without one names what a procedure returns. All of it
 * is types, so nothing here checks the data at run time.
 */
import type { Figure } from '../foundation/backend/jsonColumns'
import type {
  CashboxMovement,
  HrRequest,
  InventoryItem,
  RequestApproval,
  WorkflowRequest,
} from '../foundation/backend/schema'
import type {
  ApprovalVerification,
  FoundRequest,
  ListedRequest,
  OversightFigures,
  OversightRow,
  RequestFigures,
  RequestsInbox,
} from './answers'
import type { HubCards } from './useHubCards'

interface FileReference {
  path: string
  name: string
  mime: string
  size: number
}

/**
 * The count is that of the whole list, not of the rows sent along: 30 matches may come with 10
 * rows. Pagers rely on that difference.
 */
interface Page<Row> {
  rows: Row[]
  count: number
  summary: null
}

interface RequestStage {
  key: string
  department: 'hr' | 'warehouse' | 'finance' | 'owner'
  label_ar: string
  label_en: string
  /**
   * May be absent, so readers have to handle a stage without it.
   */
  sla_hours?: number
}

declare module '../foundation/backend/jsonColumns' {
  // Merging needs exactly this module path and interface name. A key that is declared elsewhere
  // with another type is a compile error.
  interface JsonColumns {
    'hr_requests.items': {
      item_code?: string
      item_name?: string
      description?: string
      qty: Figure
      est_price?: Figure
    }[]
    'hr_requests.meta': Record<string, string>
    department_requests_page: Page<HrRequest>
    /**
     * Taking back and deciding answer in the same shape, which lets takePosted read both.
     */
    take_back_request: { document: HrRequest; movements: CashboxMovement[]; items: InventoryItem[] }
    decide_request: { document: HrRequest; movements: CashboxMovement[]; items: InventoryItem[] }
    'request_types.stages': RequestStage[]
    'requests.stages_snapshot': RequestStage[]
    'requests.payload': Record<string, unknown>
    'domain_events.payload': {
      target_module: string
      number: string
      type_code: string
      amount: number | null
      requester_name: string
    }
    'create_request.p_request': Record<string, unknown>
    /** `refusal` says why the request stays a draft. */
    create_request: { request: WorkflowRequest; refusal: string | null }
    act_on_request: { request: WorkflowRequest; approval: RequestApproval }
    verify_request_approval: ApprovalVerification
    requests_page: Page<ListedRequest>
    requests_inbox: RequestsInbox
    /**
     * Null is a regular answer here, so it has to be checked before the request is read.
     */
    request_detail: FoundRequest | null
    requests_dashboard: RequestFigures
    requests_oversight: OversightFigures
    requests_oversight_page: Page<OversightRow>
    /** Null where the hub has no tables. */
    hub_cards: HubCards | null
    /**
     * Saved entries are only counted, while each failed one is listed with its own code and
     * message, so an import can succeed in part.
     */
    import_directory: { saved: number; failed: { id: string; code: string; message: string }[] }
    'announcements.attachments': FileReference[]
    'milestones.template_data': { name: string; position: string; department: string; message: string; date: string }
  }
}
