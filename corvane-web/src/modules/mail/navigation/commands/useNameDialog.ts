/*
 * Pairs the name dialog with an imperative `show`, importing its module through `lazyDialog`.
 */
import { useComponentToImperativeAPI } from 'corvane-component';
import { lazyDialog } from '#web/utils/lazyDialog.ts';

const NameDialog = lazyDialog(async () => (await import('./NameDialog.tsx')).NameDialog);

export const useNameDialog = () => useComponentToImperativeAPI(NameDialog);
