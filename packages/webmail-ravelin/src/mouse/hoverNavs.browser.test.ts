/*
 * Sends synthetic pointer events to a detached element and records, in one shared array, which
 * commands the two navs fire, first while both are active and then after one is locked and the
 * other disposed.
 */
import { expect, test } from 'vitest';
import { MouseEnterNav, MouseOverNav } from './hoverNavs.ts';

test('report the pointer while they are not locked', () => {
  const target = document.createElement('div');
  target.append(document.createElement('b'));
  const over = new MouseOverNav({ cfg_target: target });
  const enter = new MouseEnterNav({ cfg_target: target });
  const commands: string[] = [];
  over.on('MouseOverCommand', () => void commands.push('over'));
  enter.on('MouseEnterCommand', () => void commands.push('enter'));
  enter.on('MouseLeaveCommand', () => void commands.push('leave'));
  const move = () => {
    target.dispatchEvent(new MouseEvent('mouseenter'));
    // Sent from the child, so it reaches the target's listener only by bubbling.
    target.firstChild?.dispatchEvent(new MouseEvent('mouseover', { bubbles: true }));
    target.dispatchEvent(new MouseEvent('mouseleave'));
  };
  move();
  expect(commands).toEqual(['enter', 'over', 'leave']);
  enter.cfg_lock = 1;
  over.dispose();
  move();
  // The second round adds nothing, so the three earlier commands remain.
  expect(commands).toHaveLength(3);
});
