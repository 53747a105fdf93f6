import { useTranslation } from '#web/hooks/useTranslation.ts';
import { type CommandPlaces, useContributedCommands } from '#web/service/contributions/index.ts';
import type { MenuAction } from './menuAction.ts';

/** The commands that other features add to a mail's menus. */
export function useContributedActions<Place extends keyof CommandPlaces>(
  place: Place,
  target: CommandPlaces[Place],
): MenuAction[] {
  const { t } = useTranslation();
  return useContributedCommands(place, target).map(({ titleKey, Icon, run }) => ({
    title: t(titleKey),
    icon: <Icon size={16} />,
    action: run,
  }));
}
