const request =
  /\b(?:please|kindly|could you|can you)\s+(?:\w+\s+){0,3}?(?:approve|sign off|authori[sz]e)\b|\b(?:for|needs?|awaiting|requesting)\s+your\s+(?:approval|sign-?off)\b|\bapproval\s+(?:request|needed|required)\b|请.{0,6}(?:审批|批准|批示|审核)|望批准|是否同意/i;

/** A request is made near the top; this also bounds the work on a huge body. */
const maxLength = 5000;

/** Whether a mail requests the reader's approval. */
export const classifyApprovalEmail = (subject: string, text: string): boolean =>
  request.test(subject) || request.test(text.slice(0, maxLength));
