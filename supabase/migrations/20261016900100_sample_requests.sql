-- Requests of the sample company's people, in every state that a request can be in.
create function app.sample_requests(p_activity text) returns void
language plpgsql set search_path = '' as $$
declare
  company constant uuid := app.tenant_id();
  sample record;
  request public.requests;
  decided timestamptz;
begin
  perform public.ensure_default_request_types();
  -- Those that the company didn't have go with its samples; it gets them again with the first look at its requests.
  update public.request_types set id = 'demo-' || id where tenant_id = company and created_at >= now();

  for sample in
    select one.*, employee.id as employee_id, employee.name, employee.department, (
      select jsonb_agg(stage || '{"sla_hours": 72}' order by at)
      from jsonb_array_elements(type.stages) with ordinality as step (stage, at)) as stages
    from (values
      -- Days ago, the requester, and at last how many stages decided. Nobody decides on a request of his own.
      (150, 2, 'stationery', 'ورق طباعة وأحبار للطابعات', 'approved', 1, null::numeric, '{}'),
      (128, 1, 'maintenance', 'مكيف المستودع لا يبرّد', 'approved', 2, null,
        '{"maintenance_kind": "breakdown", "asset": "المستودع"}'),
      (104, 4, 'pantry', 'مياه وقهوة لقاعة الاجتماعات', 'approved', 1, null, '{}'),
      (87, 5, 'advance', 'سلفة لشراء أثاث', 'rejected', 2, 9000, '{}'),
      (84, 2, 'leave', 'إجازة سنوية', 'approved', 2, null, '{}'), -- over before the attendance begins
      (41, 4, 'cleaning', 'مواد تنظيف للمستودع', 'approved', 1, null, '{}'),
      (30, 2, 'stationery', 'ملفات أرشيف وحافظات', 'cancelled', 0, null, '{}'),
      (12, 1, 'vehicle', 'توصيل طلبية إلى الدمام', 'approved', 1, null, '{}'),
      (9, 1, 'advance', 'سلفة لتجديد عقد الإيجار', 'in_progress', 1, 3500, '{}'),
      (5, 5, 'maintenance', 'صيانة دورية للرافعة الشوكية', 'in_progress', 1, null,
        '{"maintenance_kind": "preventive", "asset": "الرافعة الشوكية"}'),
      (3, 1, 'leave', 'إجازة لحضور زواج أخي', 'in_progress', 0, null, '{}'),
      (1, 2, 'pantry', 'ضيافة لزيارة عميل', 'in_progress', 0, null, '{}')
    ) as one (days, place, type_code, title, status, decisions, amount, payload)
    join public.request_types as type on type.tenant_id = company and type.code = one.type_code
    left join public.employees as employee
      on employee.tenant_id = company and employee.id like 'demo-%' and employee.employee_code = 'DEMO-' || one.place
    order by days desc
  loop
    insert into public.requests (
      id, created_at, type_code, title, amount, requester_employee_id, requester_name, requester_department, status,
      payload, stages_snapshot, current_stage, submitted_at, decided_at, rejection_reason)
    select
      'demo-' || gen_random_uuid(), sent, sample.type_code, sample.title, sample.amount, sample.employee_id,
      coalesce(sample.name, 'المالك'), sample.department, sample.status,
      case sample.type_code when 'leave' then jsonb_build_object(
        'date_from', sent::date + 14, 'date_to', sent::date + 20, 'days', 7) else sample.payload::jsonb end,
      sample.stages,
      sample.decisions - case when sample.status in ('approved', 'rejected') then 1 else 0 end, sent,
      case when sample.status in ('approved', 'rejected') then sent + sample.decisions * interval '20 hours' end,
      case sample.status when 'rejected' then 'المبلغ أكبر من راتبين' end
    from (select now() - sample.days * interval '1 day' as sent) as moment
    returning * into request;

    for stage in 0 .. sample.decisions loop
      exit when stage = jsonb_array_length(request.stages_snapshot)
        or stage = sample.decisions and sample.status <> 'in_progress';
      decided := case when stage < sample.decisions then request.submitted_at + (stage + 1) * interval '20 hours' end;
      insert into public.request_steps (
        id, request_id, stage_index, stage_key, department, status, acted_at, acted_by_name, remarks)
      select
        'demo-' || gen_random_uuid(), request.id, stage, key, department,
        case when decided is null then 'pending' when is_refusal then 'rejected' else 'approved' end, decided,
        case when decided is not null then decider end, case when is_refusal then request.rejection_reason end
      from jsonb_to_record(request.stages_snapshot -> stage) as decides (key text, department text)
      cross join lateral (
        select
          decided is not null and sample.status = 'rejected' and stage = sample.decisions - 1 as is_refusal,
          case department when 'hr' then 'لمى السبيعي' when 'finance' then 'منى العسيري' when 'warehouse' then 'عمران حسين'
            else 'المالك' end as decider
      ) as who;
      if decided is not null then
        insert into public.request_approvals (
          id, request_id, stage_index, approver_name, approver_department, decision, decided_at, remarks)
        select 'demo-' || gen_random_uuid(), request_id, stage_index, acted_by_name, department, status, acted_at, remarks
        from public.request_steps where request_id = request.id and tenant_id = company and stage_index = stage;
      end if;
    end loop;
    -- What was approved long ago was carried out.
    if sample.status = 'approved' and sample.days > 20 then
      insert into public.request_fulfillments (id, request_id, outcome, done_by, done_at)
      values ('demo-' || gen_random_uuid(), request.id, 'done', 'المالك', request.decided_at + interval '1 day');
    end if;
  end loop;

  insert into public.request_notes (id, created_at, request_id, kind, body, party, created_by, created_by_dept)
  select 'demo-' || gen_random_uuid(), submitted_at + interval '5 hours', id, 'info_request',
    'من يتولى عملك في هذه الأيام؟', 'requester', 'لمى السبيعي', 'hr'
  from public.requests where tenant_id = company and id like 'demo-%' and type_code = 'leave' and status = 'in_progress';
end $$;
