/** The fields of a mail that a message rule can test for addresses. */
export type RuleAddressField = 'from' | 'to' | 'cc' | 'toOrCc' | 'bcc';

function keysOf<Field extends RuleAddressField>(field: Field) {
  return {
    equal: `${field}Addresses`,
    nequal: `${field}NotAddresses`,
    include: `${field}ContainsWords`,
    exclude: `${field}NotContainsWords`,
    account: `${field}MatchesMainAccount`,
    includeCase: `${field}ContainsWordsCaseSensitive`,
    excludeCase: `${field}NotContainsWordsCaseSensitive`,
  } as const;
}

/** The keys under which a rule's condition holds the test of each address field. */
export const addressFields = {
  from: keysOf('from'),
  to: keysOf('to'),
  cc: keysOf('cc'),
  toOrCc: keysOf('toOrCc'),
  bcc: keysOf('bcc'),
};

/** Whether a rule runs on received or on sent mail. */
export const RuleFlowStage = { Inbound: 'INBOUND', Outbound: 'OUTBOUND' } as const;
export type RuleFlowStage = (typeof RuleFlowStage)[keyof typeof RuleFlowStage];
