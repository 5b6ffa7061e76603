-- The operator reads what companies ask of him in one list, which opens whatever one of them wrote. What is longer already is
-- cut, since no row that breaks a check can be decided on, or come back from a copy.
alter table app.unlock_requests disable trigger user;
update app.unlock_requests set
  requester_name = left(requester_name, 2000), requester_title = left(requester_title, 2000),
  requester_email = left(requester_email, 2000), company_name = left(company_name, 2000),
  letter_version = left(letter_version, 2000);
alter table app.unlock_requests enable trigger user, add check (
  greatest(length(requester_name), length(requester_title), length(requester_email), length(company_name), length(letter_version))
    <= 2000);
alter table public.stk_links disable trigger user;
update public.stk_links set
  holding_name = left(holding_name, 2000), sub_name = left(sub_name, 2000), evidence_name = left(evidence_name, 2000);
alter table public.stk_links enable trigger user, add check (
  greatest(length(holding_name), length(sub_name), length(evidence_name)) <= 2000);
