import { useObservable } from 'corvane-component';
import { useEffect, useState } from 'react';
import { createGlobalStyle, styled } from 'styled-components';
import { barsHeightVariable } from '../layout/reservedSpace.ts';
import { createPopupWindowController, type PopupWindowApi } from './createPopupWindowController.ts';
import { DraggableWindow } from './DraggableWindow.tsx';

/** Above the tabs and below dialogs, however high the windows' own priorities grow. */
const Layer = styled.div`
  position: fixed;
  z-index: 100;
`;

const Bars = styled.div`
  position: fixed;
  right: 16px;
  bottom: 4px;
  display: flex;
  flex-wrap: wrap-reverse;
  gap: 8px;
  justify-content: flex-end;
`;

const RoomForBars = createGlobalStyle`
  :root {
    ${barsHeightVariable}: 48px;
  }
`;

/** Popup windows that live as long as the calling view. */
export function usePopupWindowController() {
  const [popupWindowApi] = useState(createPopupWindowController);
  useEffect(() => popupWindowApi.closeAll, [popupWindowApi]);
  return { popupWindowApi, popupNodes: <PopupWindows api={popupWindowApi} /> };
}

export function PopupWindows({ api }: { api: PopupWindowApi }) {
  const windows = useObservable(api.windows);
  if (windows.length === 0) return null;
  const topPriority = Math.max(...windows.map(({ priority }) => priority));
  const hasBars = windows.some(({ isMinimized }) => isMinimized);
  return (
    <Layer>
      {hasBars && <RoomForBars />}
      <Bars data-layout-ignore-click="1" style={{ zIndex: topPriority + 1 }}>
        {windows.map(
          (popup) => popup.isMinimized && <div key={popup.id}>{popup.renderMinimized(popup)}</div>,
        )}
      </Bars>
      {windows.map((popup) => (
        <DraggableWindow
          key={popup.id}
          content={popup.renderContent(popup)}
          priority={popup.priority}
          visible={!popup.isMinimized}
          placement={popup.placement}
          offset={popup.initialOffset}
          onFocus={popup.priority < topPriority ? popup.restore : undefined}
          onHidesWork={popup.minimize}
        />
      ))}
    </Layer>
  );
}
