import { useObservable } from 'corvane-component';
import { createContext, type ReactNode, useContext, useEffect } from 'react';
import { useServerAbility } from '../globalConfig/useServerAbility.ts';
import { useCoreSDK } from '../host/coreSDK.tsx';
import { connectRendererPreferenceToSettings } from './connectRendererPreferenceToSettings.ts';
import type { RendererPreference, RendererPreferenceSnapshot } from './createRendererPreference.ts';

const Context = createContext<RendererPreferenceSnapshot | undefined>(undefined);

export function RendererPreferenceProvider({
  value,
  children,
}: {
  value: RendererPreference['snapshot'];
  children: ReactNode;
}) {
  return <Context value={useObservable(value)}>{children}</Context>;
}

/** Undefined in a host that keeps no preference. */
export const useRendererPreference = () => useContext(Context);

/** Connects the preference to local state and to the current account's settings. */
export function useRendererPreferenceSettingsConnection(preference: RendererPreference): void {
  const settings = useCoreSDK().settingsSDK.settingsV2;
  const serverAbility = useServerAbility();
  useEffect(() => preference.connectLocalState(), [preference]);
  useEffect(
    () => connectRendererPreferenceToSettings({ preference, settings, serverAbility }),
    [preference, settings, serverAbility],
  );
}
