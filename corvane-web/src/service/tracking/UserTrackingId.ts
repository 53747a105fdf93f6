/** The keys of usage events, by feature and action. */
export const UserTrackingId = {
  AiSummary: { Click: 'ai_summary.click' },
  AiTagCorrection: { Click: 'ai_tag_correction.click' },
  Forward: { Click: 'forward.click' },
  MailTableTools: {
    Capture: 'mail_table_tools.capture',
    Collapse: 'mail_table_tools.collapse',
    Expand: 'mail_table_tools.expand',
    Setting: 'mail_table_tools.setting',
    Switch: 'mail_table_tools.switch',
  },
  MarkRemoveFlag: { Click: 'mark_remove_flag.click' },
  Reply: { Click: 'reply.click' },
  ReplyAll: { Click: 'reply_all.click' },
  SaveDraft: { Click: 'save_draft.click' },
  Search: { Click: 'search.click' },
  SendMail: { Click: 'send_mail.click' },
} as const;
