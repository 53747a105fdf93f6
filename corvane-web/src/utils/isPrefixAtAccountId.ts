/** Whether a route segment names an account, as "@" followed by the account id. */
export const isPrefixAtAccountId = (segment: string): boolean => segment.startsWith('@');
