/*
 * Times two things about departments: converting a large tree in this process, and adding a whole
 * department to a mail's recipients in the application. For the second, timeAdding is sent to the
 * page and runs there, so the trip between the processes isn't part of its times.
 */
import type { RawDepartment } from 'corvane-request-routes';
import { convertDepartmentData } from '../../corvane-web/src/modules/people/departments/convertDepartmentData.ts';
import { duration, type Figure } from '../support/figure.ts';
import { withDesktop } from '../support/withDesktop.ts';

export function measureDepartmentConversion(): Figure {
  // Builds a tree with up to eight children per department: d1 to d7 belong to d0, d8 to d15 to
  // d1, and d20 to d2. A parent comes before its children.
  const departments = Array.from(
    { length: 50_000 },
    (_, index): RawDepartment => ({
      id: `d${index}`,
      parentId: index === 0 ? '' : `d${Math.floor(index / 8)}`,
      name: `Department ${index}`,
      accountNum: 5,
    }),
  );
  // Parsed as a response is, so that flattening concatenated strings is not part of the figure.
  const response = JSON.parse(JSON.stringify({ departments, rootDepartmentId: 'd0' }));
  const start = performance.now();
  convertDepartmentData(response);
  return duration('Converting 50,000 departments', performance.now() - start, 100);
}

/** Runs in the page: clicks, and measures until the frame that shows the new count. */
async function timeAdding(button: HTMLElement, count: string) {
  // Looked up before the click, while the button is sure to be in place.
  const dialog = button.closest('[role="dialog"]');
  const start = performance.now();
  let [lastFrame, longestFrame] = [start, 0];
  let isShown = false;
  button.click();
  while (!isShown) {
    // The check comes before the wait, so the frame that follows the new count is still included.
    // With frames ending at 16 and 180 ms, the longest is 164 ms.
    isShown = Boolean(dialog?.textContent.includes(count));
    await new Promise(requestAnimationFrame);
    longestFrame = Math.max(longestFrame, performance.now() - lastFrame);
    lastFrame = performance.now();
  }
  return { total: lastFrame - start, longestFrame };
}

/** Adds a department of 5,000 people to a mail's recipients in the built application. */
export function measurePicker(): Promise<Figure[]> {
  return withDesktop(({ service, inClient }) => {
    service.control.addDepartment({ name: 'Docks', size: 5000 });
    return inClient(async (page) => {
      const button = (name: string) => page.getByRole('button', { name, exact: true });
      await button('New mail').first().click();
      await button('Choose recipients').click();
      // The arrow key opens the branch, so that the department inside it can be reached.
      await page.getByRole('treeitem', { name: 'Organisation' }).press('ArrowRight');
      await page.getByRole('treeitem', { name: 'Docks' }).hover();
      const { total, longestFrame } = await button('Add everyone in this list')
        .last()
        .evaluate(timeAdding, 'To (5000)');
      await button('Cancel').click();
      return [
        duration('Adding 5,000 people in the picker, with their 50 requests', total, 200),
        duration('The longest frame meanwhile', longestFrame, 200),
      ];
    }, 2000);
  });
}
