import {
  CloseIcon,
  focusRingCss,
  resetNativeButtonCss,
  WindowsMaximizeIcon,
  WindowsMinimizeIcon,
  WindowsRestoreIcon,
} from 'corvane-component';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useWindowControlAction } from './useWindowControlAction.ts';

const Row = styled.div`
  display: flex;
  flex: none;
  gap: 2px;
`;

const Button = styled.button<{ $isClose: boolean }>`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: grid;
  place-items: center;
  width: 40px;
  height: 32px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  color: inherit;

  &:hover {
    color: ${({ $isClose }) => $isClose && '#fff'};
    background: ${({ $isClose, theme }) =>
      $isClose ? theme.colorError : 'color-mix(in srgb, currentColor 12%, transparent)'};
  }
`;

const icons = {
  minimize: WindowsMinimizeIcon,
  maximize: WindowsMaximizeIcon,
  unmaximize: WindowsRestoreIcon,
  close: CloseIcon,
};

export type WindowControlSettings = {
  buttonColor?: string;
  isMaximizable?: boolean;
  isMinimizable?: boolean;
};

/** The buttons of a window that has no system frame. */
export function WindowControlOverlay({
  buttonColor = 'white',
  isMaximizable,
  isMinimizable,
}: WindowControlSettings) {
  const { t } = useTranslation();
  const { isMaximized, ...operations } = useWindowControlAction();

  function renderButton(action: keyof typeof icons) {
    const Icon = icons[action];
    return (
      <Button
        type="button"
        $isClose={action === 'close'}
        aria-label={t(`window.${action}`)}
        onClick={operations[action]}
      >
        <Icon size={16} />
      </Button>
    );
  }
  return (
    <Row style={{ color: buttonColor }}>
      {isMinimizable && renderButton('minimize')}
      {isMaximizable && renderButton(isMaximized ? 'unmaximize' : 'maximize')}
      {renderButton('close')}
    </Row>
  );
}
