/** The service's streams of server-sent events, relative to the account's API origin. */
export const streamPaths = {
  mailTranslation: '/rpc/v2/sse/translator/mail/translate',
  conversationDigest: '/rpc/v2/sse/mailSummary/conversationDigest',
  writing: '/rpc/v2/sse/assistant/write',
} as const;
