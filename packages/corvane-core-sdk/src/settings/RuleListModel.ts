import { type EitherResult, ok } from 'corvane-err-utils';
import type { RuleMoveDirection } from 'corvane-request-routes';
import { confirmIfLost, createSerialQueue } from 'corvane-utils';
import { moveRule } from './ruleOrder.ts';
import { SettingsModel } from './SettingsModel.ts';

const orderOf = (rules: readonly { id: string }[]) => JSON.stringify(rules.map(({ id }) => id));

/** Rules in processing order. */
export class RuleListModel<Rule extends { id: string }> extends SettingsModel<{
  rules: readonly Rule[];
}> {
  readonly #runInTurn = createSerialQueue();

  /**
   * Moves a rule by one place. A lost response is recognised by the order, which is only known if no
   * other move is under way: so they wait for each other.
   */
  protected moveInTurn(
    { id, direction }: { id: string; direction: RuleMoveDirection },
    write: () => Promise<EitherResult<unknown>>,
    onMoved: () => void,
  ): Promise<EitherResult<undefined>> {
    return this.#runInTurn(async () => {
      const before = this.value.rules;
      const wanted = moveRule(before, id, direction);
      const moved = await confirmIfLost(write, async () =>
        (await this.fetch()).applyOnOk(({ rules }) =>
          wanted !== before && orderOf(rules) === orderOf(wanted) ? true : undefined,
        ),
      );
      if (moved.isErr()) return moved;
      // A failed write refreshes the list, which may show the move already.
      if (orderOf(this.value.rules) === orderOf(before)) {
        this.commit({ rules: moveRule(this.value.rules, id, direction) });
      } else {
        this.refresh();
      }
      onMoved();
      return ok();
    });
  }
}
