/**
 * Codes for kinds of usage events, as values and as a union type of the same name.
 */
export const LogType = { Click: 'CLK', Exposure: 'EXP', Other: 'OTHER' } as const;
export type LogType = (typeof LogType)[keyof typeof LogType];
