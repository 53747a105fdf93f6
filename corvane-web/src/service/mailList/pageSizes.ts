/*
 * Offers the page sizes of the mail list and their labels, where 0 gets its own text.
 */
import type { TFunction } from 'i18next';

/** Mails per page; 0 means continuous scrolling. */
export const MailListPageSizeOptions = [0, 10, 20, 50, 100] as const;

export function getMailListPageSizeOptionDesc(pageSize: number, t: TFunction): string {
  return pageSize === 0
    ? t('maillist.pagination.scroll')
    : t('maillist.pagination.page.desc', { pageSize });
}
