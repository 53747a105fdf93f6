/*
 * Gives lists a form that needs no form controls: task states become text signs, and lists lost
 * inside color blocks are rebuilt from the tree's list data. Checkboxes in surviving lists and
 * task items in rebuilt ones end up with the same sign, padding and done color. The indent pass
 * works on whatever lists exist when it runs, so it belongs after the steps that create lists.
 */
import type { ListInfo } from '../lists/numberHeadings.ts';
import * as look from './docStyles.ts';
import { createStyled, forceTextColor, setStyles } from './docStyles.ts';

const taskSign = (isChecked: boolean) => `${isChecked ? look.TASK_CHECKED : look.TASK_UNCHECKED} `;

export function replaceTaskCheckboxes(article: HTMLElement): void {
  for (const box of article.querySelectorAll('input[type="checkbox"]')) {
    const isChecked = box.hasAttribute('checked');
    const block = box.closest<HTMLElement>('li div, li p');
    const item = box.closest('li');
    if (block) block.style.padding = look.TASK_ITEM_PADDING;
    if (item && isChecked) forceTextColor(item, look.TASK_DONE_TEXT_COLOR);
    box.replaceWith(taskSign(isChecked));
  }
}

/**
 * Markers repeat every three depths, so an ordered list at depth 3 is decimal again. Tasks get no
 * marker because their sign is part of the text.
 */
export function listStyleFor({ ordered, task }: ListInfo, depth: number): string | undefined {
  if (task) return 'none';
  const cycle = ordered ? ['decimal', 'lower-alpha', 'lower-roman'] : ['disc', 'circle', 'square'];
  return cycle[depth % cycle.length];
}

/** The copied HTML flattens the lists inside a color block into plain paragraphs. */
export function restoreContainerLists(
  container: HTMLElement,
  lists: readonly (ListInfo | undefined)[],
): void {
  const doc = container.ownerDocument;
  const children = [...container.querySelectorAll<HTMLElement>(':scope > *')];
  // Entries pair with children by position, so on unequal counts the paragraphs stay as they are.
  if (children.length !== lists.length) return;

  // The chain of lists that can still take items, outermost first.
  let openLists: (ListInfo & { element: HTMLElement })[] = [];
  children.forEach((child, index) => {
    const list = lists[index];
    if (!list) {
      openLists = [];
      return;
    }
    // Closes deeper lists and a list of another kind at the same level. A bullet, a task and a
    // numbered item at levels 0, 0 and 1 give two separate lists, with the numbered one nested in
    // the task.
    openLists = openLists.filter(
      ({ level, ordered, task }) =>
        level < list.level ||
        (level === list.level && ordered === list.ordered && task === list.task),
    );
    let open = openLists.at(-1);
    if (!open || open.level < list.level) {
      // The marker follows the real nesting depth, not the level, so a jump from level 0 to 2
      // still counts as depth 1.
      const element = createStyled(doc, list.ordered ? 'ol' : 'ul', {
        'list-style-type': listStyleFor(list, openLists.length),
      });
      const parentItem = open?.element.lastElementChild;
      // A top-level list must be placed before the child moves into its item below, while the
      // child still marks the position.
      if (parentItem) parentItem.append(element);
      else child.before(element);
      open = { ...list, element };
      openLists.push(open);
    }

    const item = createStyled(doc, 'li', {}, child);
    open.element.append(item);
    if (!list.task) return;
    child.prepend(taskSign(list.checked));
    child.style.padding = look.TASK_ITEM_PADDING;
    if (list.checked) forceTextColor(item, look.TASK_DONE_TEXT_COLOR);
  });
}

export function normalizeLists(article: HTMLElement): void {
  for (const list of article.querySelectorAll<HTMLElement>('ul, ol')) {
    setStyles(list, {
      'margin-top': '0',
      'margin-bottom': '0',
      'padding-left': list.closest('li') ? look.LIST_INDENT_NESTED : look.LIST_INDENT_FIRST,
    });
  }
  for (const item of article.querySelectorAll('li')) item.style.lineHeight = look.DOC_LINE_HEIGHT;
}
