-- The operator reads what companies ask of him in one list, which opens whatever one of them wrote. Older rows stay as they are.
alter table app.unlock_requests add check (
  greatest(length(requester_name), length(requester_title), length(requester_email), length(company_name), length(letter_version))
    <= 2000) not valid;
alter table public.stk_links add check (greatest(length(holding_name), length(sub_name), length(evidence_name)) <= 2000) not valid;
