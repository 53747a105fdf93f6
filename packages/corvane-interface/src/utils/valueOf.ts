/** The type of the values of a constant table. */
export type ValueOf<Table> = Table[keyof Table];
