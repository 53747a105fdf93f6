import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getNavTitle, type NavTitleParams } from './navTitle.ts';
import { useNavigation } from './useNavigation.ts';

export function useNavTitle(params: NavTitleParams): { navTitle: string } {
  const { t } = useTranslation();
  return { navTitle: getNavTitle(params, useNavigation().navigationData, t) };
}

/** The title of a folder, tag, flag or built-in search as plain text. */
export const NavTitle = (props: NavTitleParams) => useNavTitle(props).navTitle;
