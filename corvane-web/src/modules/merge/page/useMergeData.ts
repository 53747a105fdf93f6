import { VersionMutex } from 'corvane-utils';
import { useEffect, useState } from 'react';
import { useCoreSDK, useShowError } from '#web/hooks/index.ts';
import type { Composer } from '#web/modules/compose/index.ts';
import { type MatchResult, matchAttachments } from '../attachments/matching.ts';
import type { MergeSheet } from '../sheet/mergeSheet.ts';

export type MergeData = ReturnType<typeof useMergeData>;

interface Stored {
  sheet?: MergeSheet;
  lastMatch?: MatchResult;
}

/** Outlives the view, which unmounts while its account has to sign in again. */
const storedByComposer = new WeakMap<Composer, Stored>();

/** The sheet of a merge and its personal files. It decides which data file the composer sends. */
export function useMergeData(composer: Composer) {
  const sdk = useCoreSDK();
  const showError = useShowError();
  const [{ sheet, lastMatch }, setStored] = useState(() => storedByComposer.get(composer) ?? {});
  const [isRecommitting, setIsRecommitting] = useState(false);
  const [versions] = useState(() => new VersionMutex());
  useEffect(() => () => void versions.update(), [versions]);

  function store(changes: Stored): void {
    const next = { ...storedByComposer.get(composer), ...changes };
    storedByComposer.set(composer, next);
    setStored(next);
  }

  /** Whatever was still running for an earlier data file no longer counts. */
  function publishMailMergeFileId(fileId: string) {
    composer.setMailMergeFileId(fileId);
    setIsRecommitting(false);
    return versions.update();
  }

  function publishMatch(match: MatchResult): void {
    publishMailMergeFileId(match.fileId);
    store({ lastMatch: match });
  }

  /** Files that were uploaded for the previous sheet are matched to the new one. */
  async function publishSheet(next: MergeSheet): Promise<void> {
    const { isExpired } = publishMailMergeFileId(next.fileId);
    store({ sheet: next });
    if (!next.enableAttachmentForMailMerge || !lastMatch) return;
    setIsRecommitting(true);
    const match = await matchAttachments(sdk, next, lastMatch.uploadedAttachments);
    if (isExpired()) return;
    setIsRecommitting(false);
    if (match.isOk()) publishMatch(match.value);
    else showError(match.value, 'misctext.upload.failed');
  }

  const fileId = sheet && composer.getMailMergeFileId();
  return {
    sheet,
    fileId,
    /** Undefined while the files have not been matched to the current sheet. */
    match: lastMatch?.fileId === fileId ? lastMatch : undefined,
    uploadedAttachments: lastMatch?.uploadedAttachments ?? [],
    isRecommitting,
    publishSheet,
    publishMatch,
  };
}
