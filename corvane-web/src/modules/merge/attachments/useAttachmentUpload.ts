/*
 * Filters and checks chosen files, uploads them a few at a time, records the outcome in a map
 * keyed by file name and requests a match over the whole map. The state goes from choosing through
 * matching to complete, or back to choosing if the match fails. Each run takes a version, and
 * after each await it checks for expiry before it touches shared state.
 */
import type { MailMergeAttachment } from 'corvane-core-sdk';
import { VersionMutex } from 'corvane-utils';
import { useEffect, useState } from 'react';
import { useCoreSDK, useShowError, useUserAgent, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import type { MergeSheet } from '../sheet/mergeSheet.ts';
import { type MatchResult, matchAttachments } from './matching.ts';
import {
  getDuplicateFileNames,
  isSystemMetadataFile,
  MAX_CONCURRENT_ATTACHMENT_UPLOADS,
  mapWithConcurrency,
} from './personalFiles.ts';

export type UploadFailure = { file: File; fileName: string; message: string };

type ModalState =
  | { contentType: 'choosing' }
  | { contentType: 'matching'; doneCount: number; total: number }
  | ({ contentType: 'complete' } & MatchResult);

/** Uploads personal files and matches them. Later files join the earlier ones, or replace them by name. */
export function useAttachmentUpload(sheet: MergeSheet, initial: readonly MailMergeAttachment[]) {
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowError();
  const email = useUserSetting('email');
  const [modalState, setModalState] = useState<ModalState>({ contentType: 'choosing' });
  const [failures, setFailures] = useState<UploadFailure[]>([]);
  // Changed in place, which causes no render; the state updates after matching bring the new size
  // to the screen.
  const [uploaded] = useState(() => new Map(initial.map((file) => [file.fileName, file])));
  const [runs] = useState(() => new VersionMutex());
  // Taking a new version on unmount expires the run in progress, so it sets no more state.
  useEffect(() => () => void runs.update(), [runs]);

  async function upload(files: File[], owner: string) {
    const { isExpired } = runs.update();
    const progress = { contentType: 'matching', doneCount: 0, total: files.length } as const;
    let doneCount = 0;
    setFailures([]);
    setModalState(progress);

    const results = await mapWithConcurrency(
      files,
      MAX_CONCURRENT_ATTACHMENT_UPLOADS,
      async (file) => {
        // Once the run has expired, waiting files are not sent. Their results have neither
        // attachment nor error and are discarded with the batch.
        if (isExpired()) return { file };
        const result = await sdk.mailSDK.mailMergeUploadAttachment(file, owner);
        // Failures count as done too: 3 successes and 1 failure out of 10 show 4 of 10.
        if (!isExpired()) setModalState({ ...progress, doneCount: ++doneCount });
        return result.isOk() ? { file, attachment: result.value } : { file, error: result.value };
      },
    );
    // Has to come before the map is changed, or an expired run could overwrite the files of a
    // newer one.
    if (isExpired()) return;
    const failed: UploadFailure[] = [];
    for (const { file, attachment, error } of results) {
      // An earlier version must not stand in for a file whose replacement failed.
      uploaded.delete(file.name);
      const message = error?.message || t('misctext.upload.failed');
      if (attachment) uploaded.set(file.name, attachment);
      else failed.push({ file, fileName: file.name, message });
    }

    // Runs even when some uploads failed, so the files that did arrive, now or earlier, are still
    // matched.
    const match = await matchAttachments(sdk, sheet, [...uploaded.values()]);
    if (isExpired()) return;
    // Set only after matching, so the failure dialog does not open over the progress view.
    setFailures(failed);
    if (match.isOk()) return setModalState({ contentType: 'complete', ...match.value });
    // The uploaded files stay in the map and join the next attempt.
    setModalState({ contentType: 'choosing' });
    showError(match.value, 'misctext.upload.failed');
  }

  // System files are left out silently, and a choice of nothing else does nothing. A repeated name
  // rejects the whole batch, because the map holds one file per name: two folders that each
  // contain `cv.pdf` upload nothing.
  function startUpload(chosen: readonly File[]): void {
    const files = chosen.filter((file) => !isSystemMetadataFile(file));
    if (files.length === 0) return;
    const repeated = getDuplicateFileNames(files);
    if (repeated.length > 0) {
      const rule = t('mail.merge.upload.personalized.attachment.desc.3');
      void message.error(`${rule}: ${repeated.join(listSeparator())}`);
    } else if (email) {
      void upload(files, email);
    } else {
      void message.error(t('misctext.upload.failed'));
    }
  }

  return {
    modalState,
    failures,
    uploadedCount: uploaded.size,
    startUpload,
    // Changes only the step shown; the map is kept, so the next batch adds to it.
    chooseMore: () => setModalState({ contentType: 'choosing' }),
    dismissFailures: () => setFailures([]),
  };
}
