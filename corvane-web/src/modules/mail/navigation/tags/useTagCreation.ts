/*
 * Creates tags and switches the smart tag feature on when it is needed. A plain tag goes straight
 * to createTag. A suggested one first passes the AI consent and then initAiTag, and ends in the
 * same createTag. Failed requests are reported here, so callers only check whether they got an id.
 */
import type { RequestParameters } from 'corvane-request-routes';
import { confirmIfLost } from 'corvane-utils';
import { useConfirmAi, useCoreSDK, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { handleCreateTagError } from '../../shared/handleCreateTagError.ts';
import type { SuggestedSmartTag } from './smartTagRequests.ts';

export function useInitAiTag() {
  const { requestClient, settingsSDK } = useCoreSDK();
  const showError = useShowError();

  /** Switches smart tags on for the account, and resolves to whether they are on. */
  async function initAiTag(): Promise<boolean> {
    const settings = await settingsSDK.settingsV2.get(['enableAIMailTag'], { useCache: true });
    // A failed read isn't reported, as the request below then tries to switch the feature on
    // anyway.
    if (settings.isOk() && settings.value.enableAIMailTag) return true;
    // The second function checks the setting itself, this time without asking for the cache. It
    // turns a setting that is off into undefined, so only one that is on yields a value.
    const result = await confirmIfLost<unknown>(
      () => requestClient.request('NavigateInitSystemTags', { tags: [] }),
      async () =>
        (await settingsSDK.settingsV2.get(['enableAIMailTag'])).applyOnOk(
          ({ enableAIMailTag }) => enableAIMailTag || undefined,
        ),
    );
    if (result.isErr()) {
      showError(result.value, 'misctext.operate.fail');
      return false;
    }
    // Reads past the cache after the change. The result isn't looked at, so an error returned by
    // this read doesn't undo the success.
    await settingsSDK.settingsV2.get(['enableAIMailTag'], { useCache: false });
    return true;
  }
  return { initAiTag };
}

/** Both functions resolve to the new tag's id, or to undefined after showing why there is none. */
export function useTagCreation() {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const showError = useShowError();
  const confirmAi = useConfirmAi();
  const { initAiTag } = useInitAiTag();

  async function createTag(fields: RequestParameters<'NavigateCreateTag'>) {
    const result = await mailSDK.createTag(fields);
    if (result.isOk()) return result.value.id;
    const { code, reason } = result.value;
    // The message is worked out from the error and shown with its original code and reason.
    const message = handleCreateTagError(result.value, t);
    showError({ code, reason, message }, 'mail.tag.create.failed');
    return undefined;
  }

  async function createSmartTag({ title, desc, color }: SuggestedSmartTag) {
    // The order matters: declining consent stops here, before the account's setting is touched.
    if (!(await confirmAi()) || !(await initAiTag())) return undefined;
    // The suggestion's description becomes the new tag's rule.
    return createTag({ name: title, color, ai: true, aiDescription: desc, sampleEmails: '' });
  }
  return { createTag, createSmartTag };
}
