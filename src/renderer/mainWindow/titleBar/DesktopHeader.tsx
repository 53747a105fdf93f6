import {
  FunctionalArea,
  HeaderParts,
  LogoArea,
  type NetworkIndicatorState,
  ProfileEntrance,
  type UpdateEntranceState,
  useNetworkStatusIndicator,
  useUpdateEntrance,
} from '#web/modules/shell/index.ts';
import type { WindowControlSettings } from '../../windowControls/WindowControlOverlay.tsx';
import { useAppMenuEntrance } from './useAppMenuEntrance.tsx';
import { isMacOS, WindowHeader } from './WindowHeader.tsx';

const iconMarginRight = 4;

export type TitleBarProps = {
  networkIndicatorState: NetworkIndicatorState;
  updater: UpdateEntranceState;
  onOpenQuickSetting?: () => void;
};

export function DesktopHeader({
  customWindowControl,
  ...titleBar
}: TitleBarProps & { customWindowControl?: WindowControlSettings }) {
  return (
    <WindowHeader customWindowControl={customWindowControl}>
      <TitleBar {...titleBar} />
    </WindowHeader>
  );
}

function TitleBar({ networkIndicatorState, updater, onOpenQuickSetting }: TitleBarProps) {
  const items = [
    useNetworkStatusIndicator(networkIndicatorState),
    useUpdateEntrance(updater),
    useAppMenuEntrance(),
  ];
  return (
    <HeaderParts
      main={!isMacOS && <LogoArea />}
      extra={
        <>
          <FunctionalArea
            functionalItems={items.filter((item) => item !== undefined)}
            iconMarginRight={iconMarginRight}
            onOpenQuickSetting={onOpenQuickSetting}
          />
          <ProfileEntrance />
        </>
      }
    />
  );
}

/** The header of the pages that have no account to work with. */
export function GateHeader() {
  return (
    <WindowHeader>
      <HeaderParts
        main={!isMacOS && <LogoArea />}
        extra={
          <>
            <FunctionalArea
              functionalItems={[useAppMenuEntrance()]}
              iconMarginRight={iconMarginRight}
            />
            <ProfileEntrance />
          </>
        }
      />
    </WindowHeader>
  );
}
