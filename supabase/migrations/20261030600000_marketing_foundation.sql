-- What the marketing plans and their budgets need to know of a campaign.
alter table if exists public.marketing_campaigns
  add column name_en text,
  add column campaign_type text check (campaign_type in (
    'awareness', 'lead_gen', 'acquisition', 'launch', 'seasonal', 'retention', 'loyalty', 'b2b_abm', 'event',
    'ecommerce', 'partner'
  )),
  add column plan_id text,
  add column team text,
  add column utm_source text,
  add column utm_medium text,
  add column utm_campaign text,
  add column ref text;
select app.cover_columns('marketing_campaigns');
