/*
 * Lets other code open the smart tag dialogs with a function call. Each hook returns a show
 * function and a ctxHolder from the same helper, and asks for consent to use AI before showing
 * anything. The dialogs' module is imported on demand.
 */
import { useComponentToImperativeAPI } from 'corvane-component';
import type { ITagNavItem } from 'corvane-core-sdk';
import { useConfirmAi } from '#web/hooks/index.ts';
import { lazyDialog } from '#web/utils/lazyDialog.ts';
import type { CreateSmartTagOptions, CreateSmartTagResult } from './smartTagModals.tsx';

/**
 * Both dialogs share this import, and the module is evaluated once however often it is called.
 */
const load = () => import('./smartTagModals.tsx');
const CreateModal = lazyDialog(async () => (await load()).CreateSmartTagModal);
const EditModal = lazyDialog(async () => (await load()).EditSmartTagModal);

const getCancelled = (): CreateSmartTagResult => ({ isCancel: true });

export function useCreateSmartTagModal() {
  const confirmAi = useConfirmAi();
  const { show, ctxHolder } = useComponentToImperativeAPI(CreateModal, getCancelled);
  return {
    ctxHolder,
    // Declining the AI question gives the same result as cancelling the dialog, so callers handle
    // one case.
    show: async (options: CreateSmartTagOptions): Promise<CreateSmartTagResult> =>
      (await confirmAi()) ? show(options) : getCancelled(),
  };
}

export function useEditSmartTagModal() {
  const confirmAi = useConfirmAi();
  const { show, ctxHolder } = useComponentToImperativeAPI(EditModal);
  return {
    ctxHolder,
    // Resolves without a value, whether the dialog was finished or consent was declined.
    async show(options: { tag: ITagNavItem }) {
      if (await confirmAi()) await show(options);
    },
  };
}
