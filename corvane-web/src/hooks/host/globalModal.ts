import type { ModalFuncProps } from 'antd';
import { createSeam } from './createSeam.ts';

/** Opens dialogs that outlive the component that opens them. */
export type GlobalModal = {
  confirm: (options: ModalFuncProps) => { destroy: () => void };
};

const seam = createSeam<GlobalModal>(
  'useGlobalModal must be used within a GlobalModalContextProvider',
);

export const GlobalModalContextProvider = seam.Provider;
export const useGlobalModal = seam.useValue;
