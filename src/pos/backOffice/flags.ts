export const SQL_REGISTERS = '20261017100000_pos_registers_branch_dimension.sql'
