import type { MailBoxDisplayItem } from 'corvane-utils';
import { useMemo, useState } from 'react';
import { followRetainedKeys, getCollapsedVisibleMailboxes } from './collapsedMailboxes.ts';

export interface CollapseConfig {
  /** The most tags that a collapsed field shows. */
  maxCollapsedMailboxesCount: number;
  collapsedSummaryText: {
    renderRemainingText: (hiddenCount: number) => string;
    /** Labels the control that shows all tags. */
    expandAllText: string;
  };
}

/** The mailboxes to show; without a configuration, or once all have been requested, all of them. */
export function useCollapsedMailboxes(
  mailboxes: readonly MailBoxDisplayItem[],
  config: CollapseConfig | undefined,
  isEdited: boolean,
) {
  const [isExpanded, setIsExpanded] = useState(false);
  const [seen, setSeen] = useState({ mailboxes, retainedKeys: [] as readonly string[] });
  if (seen.mailboxes !== mailboxes) {
    const retainedKeys = followRetainedKeys(seen.retainedKeys, seen.mailboxes, mailboxes, isEdited);
    setSeen({ mailboxes, retainedKeys });
  }

  const maxCount = isExpanded ? undefined : config?.maxCollapsedMailboxesCount;
  const visible = useMemo(
    () =>
      maxCount === undefined
        ? mailboxes
        : getCollapsedVisibleMailboxes(mailboxes, seen.retainedKeys, maxCount),
    [mailboxes, seen.retainedKeys, maxCount],
  );
  return { visible, expandAll: () => setIsExpanded(true) };
}
