import type { MailSDK } from 'corvane-core-sdk';
import { generateComposeTabIdentifier } from './composeTabIdentifier.ts';

export type Composer = ReturnType<MailSDK['createComposeNewMailRM']>;

export type ComposeWindow = {
  composer: Composer;
  /** Finds the window again when the same reply or forward is requested twice. */
  identifier?: string;
  accountId?: string;
};

export type ComposeWindowTest = (window: ComposeWindow) => boolean;

type Account = { mailSDK: MailSDK; accountId?: string };

/** Matches the window that edits a server draft, under any of the ids that the draft has had. */
export function holdsDraft({ mailSDK, accountId }: Account, draftMailId: string) {
  const composeId = mailSDK.getDraftSessionService().findUuidByDraftMailId(draftMailId);
  const identifier = generateComposeTabIdentifier({ type: 'draft', accountId, draftMailId });
  return (window: ComposeWindow) =>
    window.identifier === identifier ||
    (window.accountId === accountId &&
      (window.composer.composeId === composeId ||
        window.composer.value.draftInfo.draftMailId === draftMailId));
}

/** Matches the window that wrote a local backup, or that has reopened it. */
export function holdsLocalDraft(accountId: string | undefined, localDraftId: string) {
  return (window: ComposeWindow) =>
    window.accountId === accountId && window.composer.composeKey === localDraftId;
}

const popupWindows = new Set<ComposeWindow & { focus: () => void }>();

/** Lets the openers bring a popup to the front instead of opening its draft a second time. */
export function registerComposePopup(popup: ComposeWindow & { focus: () => void }): () => void {
  popupWindows.add(popup);
  return () => void popupWindows.delete(popup);
}

export function findComposePopup(test: ComposeWindowTest) {
  return popupWindows.values().find(test);
}
