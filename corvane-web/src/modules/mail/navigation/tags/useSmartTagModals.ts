import type { ITagNavItem } from 'corvane-core-sdk';
import { lazy } from 'react';
import { useLazyDialog } from '../commands/useLazyDialog.tsx';
import type { CreateSmartTagOptions, CreateSmartTagResult } from './smartTagModals.tsx';
import { useConfirmAi } from './useTagCreation.ts';

const load = () => import('./smartTagModals.tsx');
const CreateModal = lazy(async () => ({ default: (await load()).CreateSmartTagModal }));
const EditModal = lazy(async () => ({ default: (await load()).EditSmartTagModal }));

export function useCreateSmartTagModal() {
  const confirmAi = useConfirmAi();
  const { show, ctxHolder } = useLazyDialog<CreateSmartTagOptions, CreateSmartTagResult>(
    CreateModal,
  );
  return {
    ctxHolder,
    show: async (options: CreateSmartTagOptions): Promise<CreateSmartTagResult> =>
      (await confirmAi()) ? show(options) : { isCancel: true },
  };
}

export function useEditSmartTagModal() {
  const confirmAi = useConfirmAi();
  const { show, ctxHolder } = useLazyDialog<{ tag: ITagNavItem }>(EditModal);
  return {
    ctxHolder,
    async show(options: { tag: ITagNavItem }) {
      if (await confirmAi()) await show(options);
    },
  };
}
