import { createClass } from '../class/createClass.ts';
import { Component, type ComponentConfig } from '../component/Component.ts';
import { Deferred } from '../deferred/Deferred.ts';
import { DeferredStatus } from '../deferred/DeferredStatus.ts';
import { arrayStoreOf } from '../store/ArrayStoreBase.ts';
import { generator } from '../utils/generator.ts';
import type { AsynFieldMembers } from './AsynField.ts';
import type { FormField } from './Field.ts';

export type FormValues = Record<string, unknown>;

/** A field to create. */
export interface FieldDescriptor {
  name: string;
  cfg_component_type: new (config: never) => FormField;
  /** Its configuration: `cfg_dom_node` is the field's element in the form. */
  cfg_component_args?: object;
}

/** Names of fields; those in an array share one tab index. */
export type TabOrder = readonly (string | number | readonly (string | number)[])[];

export interface FormConfig extends ComponentConfig {
  cfg_build_tabindex?: TabOrder | (() => TabOrder);
  /** Validates all fields at once instead of one after another. */
  cfg_validate_together?: boolean | 0 | 1;
}

export interface FormSubmission {
  /** What `submit` was called with. */
  args: unknown;
  /** Resolves with the result of the submit step, by default the submitted values. */
  deferred: Deferred<unknown>;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    ChangeFormField: { field: FormField; name: string };
    BeforeSetValues: FormValues;
    AfterSetValues: FormValues;
    AfterGetValues: FormValues;
    BeforeSubmitForm: unknown;
    SubmitForm: FormSubmission;
  }
}

type FieldMethod = {
  [Name in keyof FormField]-?: NonNullable<FormField[Name]> extends (...args: never[]) => unknown
    ? Name
    : never;
}[keyof FormField];

/** Fields that are filled, checked and submitted together. Subclasses add them in `_initFields`. */
export class Form extends createClass({
  Extends: Component,
  Implements: [DeferredStatus, arrayStoreOf<FormField, FieldDescriptor>()],
}) {
  static override className = 'Form';

  declare cfg_build_tabindex: FormConfig['cfg_build_tabindex'] | null;
  declare cfg_validate_together: FormConfig['cfg_validate_together'] | null;

  constructor(config: FormConfig) {
    super(config);
  }

  override afterInitialize(): void {
    super.afterInitialize();
    this.cfg_primary_key = 'name';
    this.on('CreateItem', ({ item }) => {
      const field = item as FormField;
      field.on('ChangeField', () => {
        this.fire('ChangeFormField', { field, name: field.name ?? '' });
      });
    });
    this._initFields();
    this.buildFieldTabIndex();
  }

  /**
   * Resolves with the result of the submit step, after which the form is clean. Rejects with the
   * reason of the first step that fails, and without one while another submit is running.
   */
  submit(args?: unknown): Deferred<unknown> {
    if (this.isWorking() || this.objectDisposed) return Deferred.createRejectedDeferred();
    const start = new Deferred();
    const submitting = start
      .then(() => void this.fire('BeforeSubmitForm', args))
      .then(() => this.validateFields(args))
      .then(() => this.getValues(args))
      .then((values) =>
        Deferred.createResolvedDeferred()
          .then(() => this.validateValues(values, args))
          .then(() => {
            const deferred = Deferred.when(this._doSubmit(values, args));
            deferred.then(() => {
              if (!this.objectDisposed) this.cleanForm();
            });
            this.fire('SubmitForm', { args, deferred });
            return deferred;
          }),
      );
    this.setWorkDeferred(submitting);
    start.resolve();
    return submitting;
  }

  /** Resolves when every field is valid. */
  validateFields(args?: unknown): Deferred<unknown> {
    return Deferred.createResolvedDeferred()
      .then(() => this.prepareForSubmit(args))
      .then(
        (): Deferred<unknown> =>
          this.cfg_validate_together
            ? this.callFieldReturnDeferredMethod('validate', args)
            : this.callFieldReturnOrderedDeferredMethod('validate', args),
      );
  }

  getValues(args?: unknown): Deferred<FormValues> {
    const included = this.getItems().filter((field) => !field.cfg_disable_get_value);
    return Deferred.createResolvedDeferred()
      .then(() => Deferred.all(included.map((field) => field.getValue(args))))
      .then((results) => {
        const values = Object.fromEntries(
          included
            .map((field, n) => [field.name, results[n]])
            .filter(([, value]) => value !== undefined),
        );
        this.fire('AfterGetValues', values);
        return values;
      });
  }

  /** Keys without a field are ignored. */
  setValues(values: FormValues | null | undefined): Deferred {
    if (!values) return Deferred.createRejectedDeferred();
    this.fire('BeforeSetValues', values);
    const settings = Object.entries(values).filter(([, value]) => value !== undefined);
    return Deferred.createResolvedDeferred()
      .then(() =>
        Deferred.all(settings.map(([name, value]) => this.getItem(name)?.setValue(value))),
      )
      .then(() => {
        this.cleanForm();
        this.fire('AfterSetValues', values);
      });
  }

  /** Doesn't wait for fields that are not ready. */
  isFormDirtySync(): boolean {
    return this.getItems().some((field: FormField & Partial<AsynFieldMembers>) =>
      Boolean(field.AsynFieldIsDirty ? field.AsynFieldIsDirty() : field.isDirty()),
    );
  }

  isFormDirtyAsync(): Deferred<boolean> {
    return this.checkFieldDirty().then((flags) => Object.values(flags).some(Boolean));
  }

  checkFieldDirty(): Deferred<Record<string, unknown>> {
    return Deferred.createResolvedDeferred().then(() =>
      Deferred.all(
        Object.fromEntries(this.getItems().map((field) => [field.name, field.isDirty()])),
      ),
    );
  }

  buildFieldTabIndex(): void {
    const { cfg_build_tabindex: order } = this;
    const entries = typeof order === 'function' ? order.call(this) : order;
    for (const entry of entries ?? []) {
      const tabIndex = generator.tabIndex();
      for (const name of [entry].flat()) this.getItem(name)?.setTabindex(tabIndex);
    }
  }

  /** Calls a method of every field that has it, without waiting. */
  callFieldMethod(name: FieldMethod, skippedFields: readonly string[] = []): void {
    for (const call of this.fieldCalls(name, [], skippedFields)) call();
  }

  /** Calls all fields at once, and resolves with their results. */
  callFieldReturnDeferredMethod(
    name: FieldMethod,
    args?: unknown,
    skippedFields: readonly string[] = [],
  ): Deferred<unknown[]> {
    return Deferred.createResolvedDeferred().then(() =>
      Deferred.all(this.fieldCalls(name, [args], skippedFields).map((call) => call())),
    );
  }

  /** Calls each field after the one before it has resolved. Resolves with the last result. */
  callFieldReturnOrderedDeferredMethod(
    name: FieldMethod,
    args?: unknown,
    skippedFields: readonly string[] = [],
  ): Deferred<unknown> {
    let chain: Deferred<unknown> = Deferred.createResolvedDeferred();
    for (const call of this.fieldCalls(name, [args], skippedFields)) chain = chain.then(call);
    return chain;
  }

  // What form classes supply. Each step can return a deferred.

  _initFields(): void {
    // A plain form gets its fields from outside.
  }

  prepareForSubmit(_args?: unknown): Deferred<unknown> {
    return Deferred.createResolvedDeferred();
  }

  /** Checks the values together. */
  validateValues(_values: FormValues, _args?: unknown): unknown {
    return undefined;
  }

  _doSubmit(values: FormValues, _args?: unknown): unknown {
    return values;
  }

  /** Takes the current values as unchanged. */
  cleanForm(): void {
    this.callFieldMethod('cleanDirty');
  }

  /** Resets the fields to their default values. */
  clearForm(): void {
    this.callFieldReturnDeferredMethod('clear').then(() => this.cleanForm());
  }

  override _createItem(descriptor: FieldDescriptor): FormField {
    const { name, cfg_component_type: FieldClass, cfg_component_args } = descriptor;
    const field = this.registerChild(new FieldClass({ ...cfg_component_args, name } as never));
    const items: object[] = this.getItems();
    items.splice(items.indexOf(descriptor), 1, field);
    return field;
  }

  override _removeItem(field: FormField): FormField {
    if (field.componentId) this.removeChild(field.componentId);
    return field;
  }

  override _clearItems(): void {
    for (const field of this.getItems()) this._removeItem(field);
  }

  private fieldCalls(name: FieldMethod, args: unknown[], skippedFields: readonly string[]) {
    return this.getItems()
      .filter((field) => !skippedFields.includes(field.name ?? ''))
      .flatMap((field) => {
        const method = field[name] as ((...args: unknown[]) => unknown) | null | undefined;
        return method ? () => method.apply(field, args) : [];
      });
  }
}
