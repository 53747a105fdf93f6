import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { styled } from 'styled-components';
import { norvo } from '../../norvo.ts';

const Button = styled.button<{ $isClose?: boolean }>`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: grid;
  place-items: center;
  width: 44px;
  height: 32px;
  color: inherit;
  border-radius: 6px;

  svg {
    fill: none;
    stroke: currentColor;
  }

  &:hover {
    color: ${({ $isClose }) => $isClose && '#fff'};
    background: ${({ $isClose, theme }) => ($isClose ? theme.colorError : theme.colorOverlayHover)};
  }

  &:active {
    background: ${({ $isClose, theme }) => ($isClose ? theme.colorError : theme.colorOverlayPress)};
  }
`;

const Row = styled.div`
  display: flex;
  flex: none;
  gap: 2px;
`;

const shapes = {
  minimize: 'M0 5.5h10',
  maximize: 'M.5.5h9v9h-9z',
  unmaximize: 'M.5 2.5h7v7h-7zM2.5 2.5v-2h7v7h-2',
  close: 'M.5.5l9 9M9.5.5l-9 9',
} as const;

type Action = keyof typeof shapes;

/** The buttons of a window that has no frame; a window of fixed size can't be maximised. */
export function WindowButtons({
  isMinimizable = true,
  isMaximizable = false,
}: {
  isMinimizable?: boolean;
  isMaximizable?: boolean;
}) {
  const { t } = useTranslation();
  const [isMaximized, setIsMaximized] = useState(false);

  useEffect(() => {
    const { currentWindow } = norvo;
    currentWindow.isMaximized().then(setIsMaximized, () => undefined);
    const stopMaximize = currentWindow.on('maximize', () => setIsMaximized(true));
    const stopUnmaximize = currentWindow.on('unmaximize', () => setIsMaximized(false));
    return () => {
      stopMaximize();
      stopUnmaximize();
    };
  }, []);

  const button = (action: Action) => (
    <Button
      type="button"
      $isClose={action === 'close'}
      aria-label={t(`window.${action}`)}
      onClick={() => norvo.currentWindow[action]()}
    >
      <svg width="10" height="10" aria-hidden="true">
        <path d={shapes[action]} />
      </svg>
    </Button>
  );
  return (
    <Row>
      {isMinimizable && button('minimize')}
      {isMaximizable && button(isMaximized ? 'unmaximize' : 'maximize')}
      {button('close')}
    </Row>
  );
}
