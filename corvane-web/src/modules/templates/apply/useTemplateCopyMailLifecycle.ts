/*
 * Keeps track of the mail copies that applying templates leaves behind, and deletes them once the
 * mail being written has ended. Each applied template adds its copy's id to the list of its owner,
 * and a drain empties that list and deletes what was in it.
 */
import type { MailSDK } from 'corvane-core-sdk';
import { MailItemType } from 'corvane-interface';
import { useEffect, useRef } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { type OnUseTemplate, useApplyTemplate } from './useApplyTemplate.ts';

/** The mail being written. It can move between windows, and needs its copies until it ends. */
interface CopyOwner {
  whenEnded(): Promise<void>;
}

/**
 * Stands outside the hook, so that the ids survive an unmount and belong to the mail, not to a
 * component.
 */
const copiesByOwner = new WeakMap<CopyOwner, string[]>();

function drainAndDeleteTemplateCopyMails(mailSDK: MailSDK, owner: CopyOwner): void {
  // `splice(0)` takes the ids out as it reads them. After two templates two drains wait for the
  // end: the first deletes both copies, the second finds an empty list.
  const ids = copiesByOwner.get(owner)?.splice(0) ?? [];
  if (ids.length > 0) void mailSDK.permanentlyDeleteMail({ type: MailItemType.mail, ids });
}

/** Applies templates to one mail, and deletes the mail copies that this takes. */
export function useTemplateCopyMailLifecycle(owner: CopyOwner, onUseTemplate: OnUseTemplate) {
  const { mailSDK } = useCoreSDK();
  const { applyTemplate } = useApplyTemplate(onUseTemplate);
  const signal = useRef<AbortSignal>(undefined);
  useEffect(() => {
    const controller = new AbortController();
    signal.current = controller.signal;
    return () => controller.abort();
  }, []);
  const drainCopyMails = () => drainAndDeleteTemplateCopyMails(mailSDK, owner);

  return {
    drainCopyMails,
    async applyTemplate(templateId: string) {
      const result = await applyTemplate(templateId, signal.current);
      // Recorded on failure and after an abort too, since the copy exists whenever there is an id.
      if (result.templateCopyMailId) {
        copiesByOwner.set(owner, [...(copiesByOwner.get(owner) ?? []), result.templateCopyMailId]);
        void owner.whenEnded().then(drainCopyMails);
      }
      return result;
    },
  };
}
