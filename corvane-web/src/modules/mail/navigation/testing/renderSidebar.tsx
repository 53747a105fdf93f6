/*
 * Mounts the mail sidebar for a browser test and gives the test ways to find its items. A small
 * stateful wrapper plays the part of the route: a click on a navigation item is recorded in a list
 * and then fed back as the selected item. The query helpers go by role and accessible name, while
 * the backend reader asks the test backend for folders and tags instead of reading the screen.
 */
import { MailNavType, NumericBoolean } from 'corvane-interface';
import { sampleEmail, type TestBackend } from 'corvane-testing/browser';
import { type RenderFeatureOptions, renderFeature } from 'corvane-testing/feature';
import { type ReactNode, useState } from 'react';
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import type { MailNavData } from '../../routes/index.ts';
import { MailSidebar } from '../MailSidebar.tsx';

/** The sample account's custom folders. */
export const folderIds = {
  projects: '101',
  quay: '102',
  invoices: '103',
  crane: '104',
  permits: '105',
};

/** Renders the sidebar with a stand-in for the tab's route, which starts at the inbox. */
export async function renderSidebar(options?: RenderFeatureOptions, beside?: ReactNode) {
  const targets: MailNavData[] = [];
  function Routed() {
    const [route, setRoute] = useState<MailNavData>({ type: MailNavType.Folder, id: '2' });
    return (
      <div role="tabpanel" style={{ width: 260, height: '100vh' }}>
        {beside}
        <MailSidebar
          selectedNavType={route.type}
          selectedNavId={route.id}
          selectedAccountId={route.accountId}
          onNavItemClick={(target) => {
            // The returned list is this same array, so a test also sees targets that are added
            // after rendering.
            targets.push(target);
            setRoute(target);
          }}
        />
      </div>
    );
  }
  await page.viewport(1100, 900);
  const feature = await renderFeature(<Routed />, options);
  // The items depend on loaded data, so the test gets control only once one is visible.
  await expect.element(item('Sent').first()).toBeVisible();
  return { ...feature, targets };
}

export const item = (name: string, within: Pick<typeof page, 'getByRole'> = page) =>
  within.getByRole('treeitem', { name, exact: true });

type Item = ReturnType<typeof item>;

/** An item's own row, without its children. */
export function rowOf(target: string | Item): Element {
  // An item's first child is its row; the group with its children comes after it.
  const row = (typeof target === 'string' ? item(target) : target).element().firstElementChild;
  if (!row) throw new Error('The item has no row.');
  return row;
}

/**
 * The selector passes the item's own group and the group's inner div to reach the direct children,
 * so grandchildren are left out. A collapsed item whose group is unmounted gives an empty list.
 */
export const childLabels = (parent: string) =>
  [...item(parent).element().querySelectorAll(':scope > [role="group"] > * > *')].map(
    (child) => child.ariaLabel,
  );

export async function readNavigation(backend: TestBackend, email = sampleEmail) {
  const { folders = [], tags = [] } = await backend.requestAs(email, 'NavigateGetMailNavData', {
    queryFolder: NumericBoolean.True,
    queryTag: NumericBoolean.True,
    queryPop: NumericBoolean.False,
    queryStack: NumericBoolean.False,
  });
  return { folders, tags };
}
