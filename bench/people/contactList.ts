/*
 * Fills a contact folder in the service, opens it in the application through the address hash and
 * scrolls to its last entry. The folder is filled before a page is requested, since its id goes
 * into the hash.
 */
import { sampleEmail as email } from 'corvane-testing/node';
import type { Figure } from '../support/figure.ts';
import { withDesktop } from '../support/withDesktop.ts';
import { measureScrolling } from './measureScrolling.ts';

const contacts = 20_000;

/** Scrolls the built application through one large contact folder, which loads page by page. */
export function measureContactList(): Promise<Figure[]> {
  return withDesktop(({ service, inClient }) => {
    const listId = service.control.fillContacts({ email, folderName: 'Customers', contacts });
    return inClient(async (page) => {
      await page.evaluate((id) => {
        location.hash = `/people?navType=contacts&listId=${id}`;
      }, listId);
      const list = page.getByRole('list', { name: 'Customers' });
      await list.waitFor();
      // The list sits inside the element that scrolls, so the scroller is found by what it
      // contains.
      const scroller = page.locator('[data-virtuoso-scroller]', { has: list });
      return [await measureScrolling(scroller, '20,000 contacts', `Contact ${contacts}`)];
    }, 2000);
  });
}
