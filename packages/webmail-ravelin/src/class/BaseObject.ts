/**
 * Members that several classes share. `initialize` and `dispose` run for each instance of a class
 * that implements the mixin; `Host` is what the mixin needs of that class.
 */
export interface Mixin<Members extends object = object, Host extends object = object> {
  readonly mixinName: string;
  readonly members: Members;
  initialize?(): void;
  dispose?(): void;
  /** Only for the type checker. */
  readonly host?: (host: Host) => void;
}

/**
 * The root of the kit's classes. An instance is set up in three steps: its class's `initialize`
 * (the parent's first), then `initialize` of each mixin, then `afterInitialize`.
 *
 * These steps run inside the constructor, before the class's own fields exist. So a field that they
 * set is declared without a value: `declare items: Item[];`. An ordinary field would reset it, and
 * throws instead.
 */
export class BaseObject {
  /** Used in messages, since a build shortens the names of classes. */
  static className = 'BaseObject';
  /** The mixins of this class and its parents. */
  static mixins: readonly Mixin[] = [];

  declare objectDisposed: boolean;
  declare private __oConfig: object | null;

  /** Copies each key of `config` onto the instance. */
  constructor(config: object = {}) {
    this.initialize(config);
    for (const mixin of new.target.mixins) mixin.initialize?.call(this);
    this.afterInitialize();
    for (const key of Object.keys(this)) Object.defineProperty(this, key, { configurable: false });
  }

  get __CLASS_NAME(): string {
    return (this.constructor as typeof BaseObject).className;
  }

  initialize(config: object): void {
    Object.assign(this, config);
    this.__oConfig = config;
    this.objectDisposed = false;
  }

  afterInitialize(): void {
    // For what needs the mixins to be set up.
  }

  /** Subclasses clean up first and then call this one. A second call does nothing. */
  dispose(): void {
    for (const mixin of (this.constructor as typeof BaseObject).mixins) mixin.dispose?.call(this);
    for (const key of Object.keys(this.__oConfig ?? {})) Object.assign(this, { [key]: null });
    this.__oConfig = null;
    this.objectDisposed = true;
    this.dispose = () => undefined;
  }
}
