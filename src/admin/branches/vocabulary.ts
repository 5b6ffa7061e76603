import type {
  Branch,
  BranchDocument,
  BranchObligation,
  Vehicle,
  VehicleMaintenance,
  VehiclePermit,
} from '../../foundation/backend/schema'
import type { Bilingual } from '../../foundation/text/language'

type Labels<Key extends string> = Record<Key, Bilingual>

/** What the registers of the branches call their kinds, in the order in which they are offered. */
export const BRANCH_VOCAB = {
  doc: {
    cr: { ar: 'السجل التجاري', en: 'Commercial registration' },
    municipal: { ar: 'رخصة بلدية', en: 'Municipal licence' },
    civil_defense: { ar: 'الدفاع المدني', en: 'Civil defense' },
    chamber: { ar: 'الغرفة التجارية', en: 'Chamber of commerce' },
    lease: { ar: 'عقد إيجار', en: 'Lease contract' },
    insurance: { ar: 'تأمين', en: 'Insurance' },
    utility_contract: { ar: 'عقد خدمات', en: 'Utility contract' },
    vehicle_permit: { ar: 'تصريح مركبة', en: 'Vehicle permit' },
    other: { ar: 'أخرى', en: 'Other' },
  } satisfies Labels<BranchDocument['doc_type']>,
  // The database books costs under the Arabic names of these and of the services.
  obl: {
    rent: { ar: 'إيجار', en: 'Rent' },
    electricity: { ar: 'كهرباء', en: 'Electricity' },
    water: { ar: 'مياه', en: 'Water' },
    internet: { ar: 'إنترنت', en: 'Internet' },
    phone: { ar: 'هاتف', en: 'Phone' },
    insurance: { ar: 'تأمين', en: 'Insurance' },
    security: { ar: 'حراسة', en: 'Security' },
    cleaning: { ar: 'نظافة', en: 'Cleaning' },
    other: { ar: 'أخرى', en: 'Other' },
  } satisfies Labels<BranchObligation['kind']>,
  freq: {
    monthly: { ar: 'شهري', en: 'Monthly' },
    quarterly: { ar: 'ربع سنوي', en: 'Quarterly' },
    semiannual: { ar: 'نصف سنوي', en: 'Semi-annual' },
    yearly: { ar: 'سنوي', en: 'Yearly' },
  } satisfies Labels<BranchObligation['frequency']>,
  paid: {
    bank: { ar: 'بنك', en: 'Bank' },
    cash: { ar: 'نقدي', en: 'Cash' },
  } satisfies Labels<BranchObligation['pay_method']>,
  vtype: {
    car: { ar: 'سيارة', en: 'Car' },
    pickup: { ar: 'بيك أب', en: 'Pickup' },
    van: { ar: 'فان', en: 'Van' },
    truck: { ar: 'شاحنة', en: 'Truck' },
    bus: { ar: 'حافلة', en: 'Bus' },
    motorbike: { ar: 'دراجة', en: 'Motorbike' },
    other: { ar: 'أخرى', en: 'Other' },
  } satisfies Labels<Vehicle['vehicle_type']>,
  fuel: {
    petrol: { ar: 'بنزين', en: 'Petrol' },
    diesel: { ar: 'ديزل', en: 'Diesel' },
    hybrid: { ar: 'هجين', en: 'Hybrid' },
    electric: { ar: 'كهرباء', en: 'Electric' },
    other: { ar: 'أخرى', en: 'Other' },
  } satisfies Labels<Vehicle['fuel']>,
  vstat: {
    active: { ar: 'تعمل', en: 'Active' },
    maintenance: { ar: 'في الصيانة', en: 'In maintenance' },
    out_of_service: { ar: 'خارج الخدمة', en: 'Out of service' },
    sold: { ar: 'مباعة', en: 'Sold' },
  } satisfies Labels<Vehicle['status']>,
  mkind: {
    oil: { ar: 'تغيير زيت', en: 'Oil change' },
    tyres: { ar: 'إطارات', en: 'Tyres' },
    brakes: { ar: 'فرامل', en: 'Brakes' },
    battery: { ar: 'بطارية', en: 'Battery' },
    service: { ar: 'صيانة دورية', en: 'Periodic service' },
    repair: { ar: 'إصلاح', en: 'Repair' },
    inspection: { ar: 'فحص دوري', en: 'Inspection' },
    other: { ar: 'أخرى', en: 'Other' },
  } satisfies Labels<VehicleMaintenance['kind']>,
  permit: {
    makkah_entry: { ar: 'تصريح دخول مكة', en: 'Makkah entry permit' },
    hajj_season: { ar: 'تصريح موسم الحج', en: 'Hajj season permit' },
    transport_card: { ar: 'بطاقة نقل', en: 'Transport card' },
    municipal: { ar: 'بلدي', en: 'Municipal' },
    other: { ar: 'أخرى', en: 'Other' },
  } satisfies Labels<VehiclePermit['permit_type']>,
  vdoc: {
    registration: { ar: 'استمارة المركبة', en: 'Registration' },
    insurance: { ar: 'تأمين المركبة', en: 'Insurance' },
    inspection: { ar: 'الفحص الدوري', en: 'Periodic inspection' },
    operating_card: { ar: 'بطاقة التشغيل', en: 'Operating card' },
  },
}

export const BRANCH_TYPES = {
  branch: { ar: 'فرع', en: 'Branch' },
  store: { ar: 'متجر', en: 'Shop' },
  warehouse: { ar: 'مستودع', en: 'Warehouse' },
  distribution: { ar: 'مركز توزيع', en: 'Distribution centre' },
  office: { ar: 'مكتب', en: 'Office' },
  other: { ar: 'أخرى', en: 'Other' },
} satisfies Labels<NonNullable<Branch['branch_type']>>

export type VehicleDocument = keyof typeof BRANCH_VOCAB.vdoc

export const SQL_BRANCH_DIMENSION = '20261017100000_pos_registers_branch_dimension.sql'
export const SQL_BRANCH_OPERATIONS = '20261017300000_branch_operations.sql'
export const SQL_BRANCH_FLEET = '20261017400000_branch_fleet.sql'
