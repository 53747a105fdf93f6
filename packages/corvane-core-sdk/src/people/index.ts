export { MaxMailGroupMembersNumberPerPage } from './mailGroups/getMailGroupMembers.ts';
export * from './recipients/filterHollburnRecipients.ts';
