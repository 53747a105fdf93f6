/** What the assistant makes of a mail and its conversation. */
export interface ConversationDigest {
  summary?: string;
  /** What each participant has to say, in order. */
  conversations: { name?: string; content?: string }[];
  todoItems: { content?: string; dueDate?: string }[];
}
