import type { ModalFuncProps } from 'antd';
import { createRequiredContext } from './createRequiredContext.ts';

/** Opens dialogs that outlive the component that opens them. */
export type GlobalModal = {
  confirm: (options: ModalFuncProps) => { destroy: () => void };
};

const seam = createRequiredContext<GlobalModal>(
  'useGlobalModal must be used within a GlobalModalContextProvider',
);

export const GlobalModalContextProvider = seam.Provider;
export const useGlobalModal = seam.useValue;
