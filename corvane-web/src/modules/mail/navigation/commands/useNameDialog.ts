import { useComponentToImperativeAPI } from 'corvane-component';
import { lazy } from 'react';

const NameDialog = lazy(async () => ({ default: (await import('./NameDialog.tsx')).NameDialog }));

export const useNameDialog = () => useComponentToImperativeAPI(NameDialog);
