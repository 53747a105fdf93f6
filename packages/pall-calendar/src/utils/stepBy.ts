import { Navigate, type NavigateAction } from '../constants.ts';
import * as dates from './dates.ts';

/** Creates the `navigate` function of a view that moves by a fixed period. */
export function stepBy(amount: number, unit: dates.Unit) {
  return (date: Date, action: NavigateAction): Date => {
    if (action === Navigate.PREVIOUS) return dates.add(date, -amount, unit);
    return action === Navigate.NEXT ? dates.add(date, amount, unit) : date;
  };
}
