import { ConfigProvider } from 'antd';
import { kitButtonConfig } from 'corvane-component';
import type { CSSProperties, ReactNode } from 'react';
import { CorVaneButtonClassName } from '../button/corVaneButtonClass.ts';

/** The veil over the page behind a dialog. */
export const designSpecModalMaskStyle: CSSProperties = { background: 'rgba(15, 20, 32, 0.48)' };

/** What all confirmation dialogs have in common; spread it first into the options of `confirm`. */
export const designSpecConfirmProps = {
  centered: true,
  width: 420,
  styles: { mask: designSpecModalMaskStyle },
  okButtonProps: { className: CorVaneButtonClassName },
  cancelButtonProps: { className: CorVaneButtonClassName },
};

/** Shows the texts of a dialog's buttons as written, without a blank between two characters. */
export function DesignSpecButtonTextProvider({ children }: { children: ReactNode }) {
  return <ConfigProvider button={kitButtonConfig}>{children}</ConfigProvider>;
}
