-- Goods on their way between branches are received by the other side.

alter table public.inventory_transfers
  add column status text check (status in ('in_transit', 'received', 'cancelled')), -- null counts as received
  add column from_branch_id text,
  add column to_branch_id text,
  add column dispatched_by text,
  add column received_by text,
  add column received_at timestamptz;

select app.cover_columns('inventory_transfers');
