/*
 * Builds the content of the window's title bar in two forms: a full one with search, entrances and
 * profile, and a reduced one whose only functional item is the application menu. Both sit in
 * WindowHeader, which adds the window buttons except on macOS. The full form calls one hook per
 * entrance and leaves out those that return undefined.
 */
import {
  FunctionalArea,
  HeaderCustomLinks,
  HeaderParts,
  LogoArea,
  type NetworkIndicatorState,
  ProductLogo,
  ProfileEntrance,
  SearchArea,
  type SettingsEntranceProps,
  type UpdateEntranceState,
  useAdminAppEntrance,
  useLocalDataIndicator,
  useNetworkStatusIndicator,
  useNotificationEntrance,
  useQuarantineEntrance,
  useUpdateEntrance,
  useVipServiceEntrance,
} from '#web/modules/shell/index.ts';
import type { WindowControlSettings } from '../../windowControls/WindowControlOverlay.tsx';
import { useAppMenuEntrance } from './useAppMenuEntrance.tsx';
import { useFeedbackEntrance } from './useFeedbackEntrance.tsx';
import { isMacOS, WindowHeader } from './WindowHeader.tsx';

const iconMarginRight = 4;

export type TitleBarProps = SettingsEntranceProps & {
  /** The account that the window shows, unless it is the default one. */
  shownAccountId: string | undefined;
  networkIndicatorState: NetworkIndicatorState;
  updater: UpdateEntranceState;
};

/**
 * Splits off the window button settings for WindowHeader and hands the rest to TitleBar, so the
 * entrance hooks belong to a component inside the header.
 */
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

function TitleBar(props: TitleBarProps) {
  // What is left after these three are the settings entrance props, which are spread onto
  // FunctionalArea below.
  const { shownAccountId, networkIndicatorState, updater, ...settingsEntrance } = props;
  // The items reach FunctionalArea in this order. An entrance that doesn't apply is filtered out
  // later and not skipped here, because React needs the same hook calls on each render.
  const items = [
    useNetworkStatusIndicator(networkIndicatorState),
    useUpdateEntrance(updater),
    useLocalDataIndicator(),
    useAdminAppEntrance(),
    useQuarantineEntrance(),
    useVipServiceEntrance(),
    useFeedbackEntrance(),
    useNotificationEntrance(),
    useAppMenuEntrance(),
  ];
  return (
    <HeaderParts
      main={!isMacOS && <LogoArea />}
      middle={<SearchArea accountId={shownAccountId} />}
      extra={
        <>
          <HeaderCustomLinks />
          <FunctionalArea
            functionalItems={items.filter((item) => item !== undefined)}
            iconMarginRight={iconMarginRight}
            {...settingsEntrance}
          />
          <ProfileEntrance isAccountReady />
        </>
      }
    />
  );
}

/** The header of the pages that have no account to work with. */
export function GateHeader() {
  // The menu hook in the props below runs as part of GateHeader itself, so it must stay
  // unconditional.
  return (
    <WindowHeader>
      <HeaderParts
        main={!isMacOS && <ProductLogo />}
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
