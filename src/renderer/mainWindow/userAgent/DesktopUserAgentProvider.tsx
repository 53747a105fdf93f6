import { DialogLoadingContext } from 'corvane-component';
import { type ReactNode, useEffect, useMemo } from 'react';
import { DialogLoading } from '#web/components/index.ts';
import {
  GlobalModalContextProvider,
  type UserAgent,
  UserAgentContextProvider,
} from '#web/hooks/index.ts';
import { useFeedback } from '#web/modules/shell/index.ts';
import { norvo } from '../../norvo.ts';
import { desktopOpenLinkApi } from './desktopOpenLinkApi.ts';
import { finishQuitTasks, saveBeforeQuit } from './quitTasks.ts';
import { useDesktopDownloadFile } from './useDesktopDownloadFile.tsx';
import { useDesktopPreview } from './useDesktopPreview.ts';

const dialogLoading = <DialogLoading />;

const unsavedDrafts = new Set<object>();

export const hasUnsavedDrafts = () => unsavedDrafts.size > 0;

function markUnsavedDraft(): () => void {
  const report = () => void norvo.currentWindow.setUnsavedDraftCount(unsavedDrafts.size);
  const draft = {};
  unsavedDrafts.add(draft);
  report();
  return () => {
    if (unsavedDrafts.delete(draft)) report();
  };
}

const unfinishedWork = new Map<object, string>();

/** What the user should know about running work before it is stopped. */
export const describeUnfinishedWork = () => [...unfinishedWork.values()].join('\n\n');

function markUnfinishedWork(text: string): () => void {
  const report = () => void norvo.currentWindow.setUnfinishedWork(describeUnfinishedWork());
  const work = {};
  unfinishedWork.set(work, text);
  report();
  return () => {
    if (unfinishedWork.delete(work)) report();
  };
}

/** Provides toasts, dialogs, links and downloads. Relative links resolve against `apiHost`. */
export function DesktopUserAgentProvider({
  apiHost,
  children,
}: {
  apiHost: string;
  children: ReactNode;
}) {
  const { feedback, modal, holders } = useFeedback();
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
        <DialogLoadingContext value={dialogLoading}>{children}</DialogLoadingContext>
      </GlobalModalContextProvider>
    </UserAgentContextProvider>
  );
}
