import { useRunningFn } from 'corvane-component';
import { SendMailType, type SmimeSendMailConfig } from 'corvane-core-sdk';
import { type ExtensionComposeOptionValues, useUserAgent } from '#web/hooks/index.ts';
import { useLatest } from '#web/hooks/useLatest.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LogType, openSurvey, pageTracker, UserTrackingId } from '#web/service/tracking/index.ts';
import { hasUploadEnded } from '../attachments/useAttachmentReadyTask.ts';
import type { ComposeDrop } from '../attachments/useComposeDrop.tsx';
import type { BodyLink } from '../body/createBodyLink.ts';
import { waitForPendingEditorChanges } from '../body/waitForPendingEditorChanges.ts';
import { runExclusiveSend } from '../composer/composerOwnership.ts';
import type { MailComposer } from '../composer/useMailComposer.ts';
import type { SendDialogs } from '../composer/useSendDialogs.ts';
import type { SendFacts } from '../composer/useSendQuestions.tsx';
import { agreeOnSmime } from '../options/smime/smimeSend.ts';
import type { SmimeSetting } from '../options/smime/useSendMailSmimeSetting.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import type { MergeChecks } from './mergeOptions.ts';

interface SendActionOptions extends Pick<ComposeDrop, 'captureMailDropWaiter'> {
  composer: Composer;
  mail: MailComposer;
  body: BodyLink;
  smime: SmimeSetting;
  dialogs: SendDialogs;
  composeOptions: ExtensionComposeOptionValues;
  /** Resolves to true once an editor is there, or to false if the page went away before. */
  editorLoad: Promise<boolean>;
  commitRecipients: () => Promise<unknown> | undefined;
  confirmMerge: MergeChecks['confirmSend'] | undefined;
  /** Goes on with the send once the running uploads have ended. */
  whenUploaded: (goOn: () => void) => void;
  ensurePassword: () => Promise<boolean>;
  onSent: () => void;
}

/** What the user has agreed to. The mail can't be edited until it has left or the send has ended. */
interface SendPlan extends SendFacts {
  smimeConfig: SmimeSendMailConfig;
  waitForMailDrops: () => Promise<boolean>;
}

const tryShowAiWritingNpsForm = () => openSurvey({ id: 'mail-ai-writing-nps' });

/** Sends the mail after its waits and confirmations. Only one send runs at a time. */
export function useSendAction(options: SendActionOptions) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  // A send can outlast many renders.
  const latest = useLatest(options);
  const { composer, body, dialogs } = options;
  const { editorRef } = body;

  /** The editor or the page has shown what failed. Whoever has moved on learns that the mail stays. */
  async function stop(): Promise<false> {
    await dialogs.whenInUse();
    return false;
  }

  /**
   * A backup has the body as it stood in the page, which only an editor puts in order. False if the page
   * went away before the editor's code was there.
   */
  async function waitForEditor(): Promise<boolean> {
    // The page is locked meanwhile, so that the editor couldn't take what was typed for it.
    if (!editorRef.current) await latest.current.commitRecipients();
    return latest.current.editorLoad;
  }

  /** A page that went away in the meantime has left its body in the composer. */
  async function writeBody(): Promise<boolean> {
    if (composer.isRestored && !(await waitForEditor())) return stop();
    if (!(await waitForPendingEditorChanges(editorRef))) return stop();
    return !editorRef.current || body.syncEditorContent();
  }

  /** Asks everything that doesn't depend on the uploads, so that it comes right after the click. */
  async function prepare(): Promise<SendPlan | undefined> {
    const waitForMailDrops = latest.current.captureMailDropWaiter();
    if (!(await latest.current.ensurePassword())) return undefined;
    if (!(await writeBody())) return undefined;
    await latest.current.commitRecipients();
    const { confirmMerge } = latest.current;
    const merge = confirmMerge ? await confirmMerge(dialogs) : { sheetRecipients: undefined };
    if (!merge) return undefined;
    const smime = await latest.current.smime.resolveSendConfig(merge.sheetRecipients);
    const smimeConfig = await agreeOnSmime(smime, { t, message, ...dialogs });
    if (!smimeConfig || !(await latest.current.mail.confirmSend(merge))) return undefined;
    return { ...merge, smimeConfig, waitForMailDrops };
  }

  /** Returns the plan if the mail still has to wait for its uploads. */
  const [isSubmitting, submit] = useRunningFn(async (agreed?: SendPlan) => {
    const plan = agreed ?? (await prepare());
    if (!plan) return undefined;
    const { smimeConfig, waitForMailDrops, ...facts } = plan;
    const hasInsertedAiGeneratedContent =
      editorRef.current?.hasInsertedAiGeneratedContent?.() ?? false;
    const kind = composer.getSendMailOption();
    const repliedMailId = kind?.type === SendMailType.ReplyMail ? kind.replyMailId : undefined;
    if (!((await waitForMailDrops()) || (await stop()))) return undefined;
    if (!composer.value.attachments.every(hasUploadEnded)) return plan;

    const { isSuccess } = await latest.current.mail.send({
      ...facts,
      smimeConfig: smimeConfig.signatureEnabled ? smimeConfig : undefined,
      composeOptions: latest.current.composeOptions,
      async beforeLeaving() {
        await latest.current.commitRecipients();
        return writeBody();
      },
    });
    pageTracker.record({
      logKey: UserTrackingId.SendMail.Click,
      logType: LogType.Click,
      c1: JSON.stringify({ repliedMailId, hasInsertedAiGeneratedContent }),
    });
    if (!isSuccess) return undefined;
    if (hasInsertedAiGeneratedContent) tryShowAiWritingNpsForm();
    latest.current.onSent();
    return undefined;
  });

  async function send(agreed?: SendPlan): Promise<void> {
    let waiting: SendPlan | undefined;
    await runExclusiveSend(composer, async () => {
      waiting = await submit(agreed);
    });
    if (waiting) latest.current.whenUploaded(() => void send(waiting));
  }

  return { send: () => send(), isSubmitting };
}
