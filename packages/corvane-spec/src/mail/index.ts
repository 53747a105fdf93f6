export * from './convertMailboxToDisplayString.ts';
export * from './emailKey.ts';
export * from './mailBox.ts';
export * from './parseAddr.ts';
export * from './parseMailBoxList.ts';
export * from './person.ts';
export * from './splitMailboxInput.ts';
export * from './toHonestName.ts';
