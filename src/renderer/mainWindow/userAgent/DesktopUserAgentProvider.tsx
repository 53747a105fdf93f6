import { type ReactNode, useEffect, useMemo } from 'react';
import {
  GlobalModalContextProvider,
  type UserAgent,
  UserAgentContextProvider,
} from '#web/hooks/index.ts';
import { useFeedback, type WindowToasts } from '#web/modules/shell/index.ts';
import { norvo } from '../../norvo.ts';
import { desktopOpenLinkApi } from './desktopOpenLinkApi.ts';
import { finishQuitTasks, saveBeforeQuit } from './quitTasks.ts';
import { markUnfinishedWork } from './unfinishedWork.ts';
import { useDesktopDownloadFile } from './useDesktopDownloadFile.tsx';
import { useDesktopPreview } from './useDesktopPreview.ts';

const unsavedDrafts = new Set<{ isDescribed: boolean }>();

export const hasUnsavedDrafts = () => unsavedDrafts.size > 0;

const countUndescribedDrafts = () =>
  [...unsavedDrafts].filter(({ isDescribed }) => !isDescribed).length;

/** Whether a question has to mention drafts beside what `describeUnfinishedWork` says. */
export const hasUndescribedDrafts = () => countUndescribedDrafts() > 0;

function markUnsavedDraft({ isDescribed } = { isDescribed: false }): () => void {
  const report = () => void norvo.currentWindow.setUnsavedDraftCount(countUndescribedDrafts());
  const draft = { isDescribed };
  unsavedDrafts.add(draft);
  report();
  return () => {
    if (unsavedDrafts.delete(draft)) report();
  };
}

/** Provides toasts, dialogs, links and downloads. Relative links resolve against `apiHost`. */
export function DesktopUserAgentProvider({
  apiHost,
  windowToasts,
  children,
}: {
  apiHost: string;
  windowToasts: WindowToasts;
  children: ReactNode;
}) {
  const { feedback, modal, holders } = useFeedback(windowToasts);
  const downloadFile = useDesktopDownloadFile(feedback.message);
  const downloadFileToTempAndOpen = useDesktopPreview(feedback.message);
  useEffect(() => norvo.currentWindow.on('beforeQuit', () => void finishQuitTasks()), []);
  const userAgent = useMemo(
    (): UserAgent => ({
      ...feedback,
      ...desktopOpenLinkApi(apiHost),
      downloadFile,
      downloadFileToTempAndOpen,
      markUnsavedDraft,
      markUnfinishedWork,
      beforeQuit: saveBeforeQuit,
    }),
    [feedback, apiHost, downloadFile, downloadFileToTempAndOpen],
  );
  return (
    <UserAgentContextProvider api={userAgent}>
      <GlobalModalContextProvider value={modal}>
        {holders}
        {children}
      </GlobalModalContextProvider>
    </UserAgentContextProvider>
  );
}
