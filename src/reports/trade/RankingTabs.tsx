import type { CustomerSales, ProductSales } from '../jsonColumns'
import { PlainReport } from '../PlainReport'
import type { ReportHead } from '../reportHead'
import type { ReportTabProps } from '../reportTab'
import { useReport } from '../useReport'
import { salesByCustomerReport } from './salesByCustomerReport'
import { salesByProductReport } from './salesByProductReport'

const byCustomer = (head: ReportHead, customers: CustomerSales[]) => salesByCustomerReport({ ...head, customers })
const byProduct = (head: ReportHead, products: ProductSales[]) => salesByProductReport({ ...head, products })

export function CustomerSalesTab({ period, output }: ReportTabProps) {
  const report = useReport('customer_sales_report', period)
  return (
    <PlainReport id="rep-sales-customers-table" rowKey="customer" report={report} output={output} build={byCustomer} />
  )
}

export function ProductSalesTab({ period, output }: ReportTabProps) {
  const report = useReport('product_sales_report', period)
  return <PlainReport id="rep-sales-products-table" rowKey="name" report={report} output={output} build={byProduct} />
}
