/** What the service's writing assistant can do with a text or a mail. */
export const writingFunctions = [
  'composeMail',
  'polish',
  'correct',
  'shorten',
  'expand',
  'makeFormal',
  'makeFriendly',
  'makeConfident',
  'replyAgree',
  'replyDecline',
  'replyThank',
  'replyAskForDetails',
  'replyCustom',
] as const;

export type WritingFunction = (typeof writingFunctions)[number];

/** The request for a text, as a POST with a JSON body. */
export interface WritingCommand {
  prompt: { type: 'DEFAULT'; fn: WritingFunction };
  context: {
    user: {
      /** The text that the request is about. */
      quotation: string;
      /** What the user typed. */
      input: string;
    };
    /** For a reply. With a `mailId`, the service reads the mail itself. */
    mail?: { senderName: string; receiverName: string; mailId?: string };
  };
}

/** One event of the assistant's streams. */
export type AnswerFrame =
  | {
      success: true;
      data?: {
        finished?: boolean;
        /** All that the model has written so far: Markdown, or the JSON of a digest. */
        content?: string;
      };
    }
  | { success: false; code?: number | string; message?: string };
