import type { ReactNode } from 'react';
import { useTheme } from 'styled-components';
import { HeaderContainer } from '#web/modules/shell/index.ts';
import { useCurrentTheme } from '#web/service/theme/index.ts';
import {
  WindowControlOverlay,
  type WindowControlSettings,
} from '../../windowControls/WindowControlOverlay.tsx';

/** macOS keeps its own window buttons, inset at the top left of the page. */
export const isMacOS = navigator.userAgent.includes('Macintosh');

/** The strip by which the user moves the window, with the window buttons at its end. */
export function WindowHeader({
  customWindowControl,
  children,
}: {
  customWindowControl?: WindowControlSettings;
  children: ReactNode;
}) {
  const { headerIconColor } = useTheme();
  return (
    <HeaderContainer $imageSrc={useCurrentTheme().headerBgImageSrc}>
      {children}
      {!isMacOS && (
        <WindowControlOverlay
          isMaximizable
          isMinimizable
          buttonColor={headerIconColor}
          {...customWindowControl}
        />
      )}
    </HeaderContainer>
  );
}
