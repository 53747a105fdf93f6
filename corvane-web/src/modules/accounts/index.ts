export { AbnormalAccountRow } from './AbnormalAccountRow.tsx';
export { AccountFailure } from './AccountFailure.tsx';
export { AccountInitials } from './AccountInitials.tsx';
export * from './accountEntries.ts';
export * from './accountGates.tsx';
export * from './MultiAccountTips.tsx';
