import type { ReactNode } from 'react'

/** A part of an opened shipment. */
export const ShipmentSection = ({ title, children }: { title: ReactNode; children: ReactNode }) => (
  <section className="grid gap-2">
    <h3 className="font-semibold text-slate-900">{title}</h3>
    {children}
  </section>
)
