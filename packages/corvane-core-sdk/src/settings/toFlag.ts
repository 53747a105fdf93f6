import type { NumericBoolean } from 'corvane-interface';

export const toFlag = (isOn: boolean | undefined): NumericBoolean => (isOn ? '1' : '0');
