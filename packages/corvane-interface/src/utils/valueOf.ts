export type ValueOf<Table> = Table[keyof Table];
