import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import {
  CheckboxFillNormal,
  ReportFillNormal,
  RoundcloseThickNormal,
  WarnFillNormal,
} from '../icons/icons.ts';
import { type ColorKey, theme } from '../theme/theme.ts';
import { type ConfirmOptions, confirm, makeMessageModal, type OpenDialog } from './confirm.tsx';
import { ModalFrame, type ModalProps } from './ModalFrame.tsx';

const Colored = styled.span<{ $colorKey: ColorKey }>`
  display: inline-flex;
  color: ${({ $colorKey }) => theme[$colorKey]};
  font-size: 20px;
`;

export const TitleIconWrap = ({
  colorKey,
  children,
}: {
  colorKey: ColorKey;
  children: ReactNode;
}) => <Colored $colorKey={colorKey}>{children}</Colored>;

const titleIcons = {
  info: ['colorBlue1', ReportFillNormal],
  success: ['colorGreen1', CheckboxFillNormal],
  error: ['colorRed1', RoundcloseThickNormal],
  warning: ['colorOrange1', WarnFillNormal],
} as const;

interface DialogFunctions {
  makeMessageModal: typeof makeMessageModal;
}

function createMessageFunction(kind: keyof typeof titleIcons) {
  const [colorKey, TitleIcon] = titleIcons[kind];
  return function openMessage(this: DialogFunctions, options: ConfirmOptions = {}): OpenDialog {
    const titleIcon = (
      <TitleIconWrap colorKey={colorKey}>
        <TitleIcon aria-hidden />
      </TitleIconWrap>
    );
    return this.makeMessageModal(titleIcon)(options);
  };
}

/** A dialog, and functions that open one with a single call. */
export const Modal = /* @__PURE__ */ Object.assign(
  (props: ModalProps) => <ModalFrame {...props} />,
  {
    confirm,
    makeMessageModal,
    info: createMessageFunction('info'),
    success: createMessageFunction('success'),
    error: createMessageFunction('error'),
    warning: createMessageFunction('warning'),
  },
);
