import { lazy } from 'react';
import type { NameDialogProps } from './NameDialog.tsx';
import { useLazyDialog } from './useLazyDialog.tsx';

const NameDialog = lazy(async () => ({ default: (await import('./NameDialog.tsx')).NameDialog }));

export const useNameDialog = () => useLazyDialog<Omit<NameDialogProps, 'onFinish'>>(NameDialog);
