import type { ServerAbility, SettingsV2, SettingsV2Store } from 'corvane-core-sdk';
import type { RendererPreference } from './createRendererPreference.ts';

/** Keeps the preference's density on the server setting. Returns a function that disconnects. */
export function connectRendererPreferenceToSettings({
  preference,
  settings,
  serverAbility,
}: {
  preference: RendererPreference;
  settings: Pick<SettingsV2Store, 'get' | 'subscribe'>;
  serverAbility: Pick<ServerAbility, 'mailPageDensity'>;
}): () => void {
  if (!serverAbility.mailPageDensity) return () => undefined;

  let isReadWanted = true;
  function apply({ pageDensity }: Pick<SettingsV2, 'pageDensity'>) {
    isReadWanted = false;
    preference.setPageDensity(pageDensity);
  }

  const unsubscribe = settings.subscribe(['pageDensity'], apply);
  void settings.get(['pageDensity'], { useCache: true }).then((result) => {
    if (isReadWanted && result.isOk()) apply(result.value);
  });
  return () => {
    isReadWanted = false;
    unsubscribe();
  };
}
