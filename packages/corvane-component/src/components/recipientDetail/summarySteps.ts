/** How many recipients of each kind a summary line shows. */
export interface SummaryData {
  displayToCount: number;
  displayCcCount: number;
  displayBccCount: number;
}

/** The least that a summary line shows. */
export interface SummaryMinimums {
  toCount: number;
  ccCount: number;
  bccCount: number;
}

/** Hides one more recipient: of those in blind copy first, of those in copy next. */
export function shrinkData(data: SummaryData, minimums: SummaryMinimums): SummaryData | undefined {
  const { displayToCount, displayCcCount, displayBccCount } = data;
  if (displayBccCount > minimums.bccCount) return { ...data, displayBccCount: displayBccCount - 1 };
  if (displayCcCount > minimums.ccCount) return { ...data, displayCcCount: displayCcCount - 1 };
  if (displayToCount > minimums.toCount) return { ...data, displayToCount: displayToCount - 1 };
  return undefined;
}

/** Shows one more recipient, in the opposite order. */
export function growData(
  data: SummaryData,
  { to, cc, bcc }: Record<'to' | 'cc' | 'bcc', { readonly length: number }>,
): SummaryData | undefined {
  const { displayToCount, displayCcCount, displayBccCount } = data;
  if (displayToCount < to.length) return { ...data, displayToCount: displayToCount + 1 };
  if (displayCcCount < cc.length) return { ...data, displayCcCount: displayCcCount + 1 };
  if (displayBccCount < bcc.length) return { ...data, displayBccCount: displayBccCount + 1 };
  return undefined;
}
