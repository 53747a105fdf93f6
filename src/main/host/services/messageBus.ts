/*
 * Opens at most one connection at a time for each kind of bus, on first use, and sends calls and
 * signal subscriptions over it. `call`, `listen` and, through it, `watchName` all start with
 * `connect`, which hands out the cached promise. A connection that fails or closes leaves the
 * cache, so a later use opens another.
 */
import type { MessageBus } from 'dbus-native';

type BusKind = 'session' | 'system';

/** A signal of a service on one of the desktop's message buses. */
export interface BusSignal {
  sender: string;
  path: string;
  interfaceName: string;
  member: string;
}

/** The desktop's message buses. Where one doesn't run, calls fail and no signal ever comes. */
export class MessageBuses {
  readonly #environment: NodeJS.ProcessEnv;
  /**
   * Holds promises and not finished connections, so callers that come while one is being opened
   * share it.
   */
  readonly #connections = new Map<BusKind, Promise<MessageBus>>();

  constructor(environment: NodeJS.ProcessEnv) {
    this.#environment = environment;
  }

  async call(
    kind: BusKind,
    message: {
      destination: string;
      path: string;
      interface: string;
      member: string;
      signature?: string;
      body?: unknown[];
    },
  ): Promise<unknown> {
    const bus = await this.connect(kind);
    // Rejects if no answer comes within five seconds, so a service that hangs can't block its
    // caller for good.
    return bus.invoke(message, { timeout: 5000 });
  }

  async listen(
    kind: BusKind,
    { sender, path, interfaceName, member }: BusSignal,
    listener: (...values: unknown[]) => void,
  ): Promise<void> {
    const bus = await this.connect(kind);
    // The handler is in place before the bus is asked to send the signal, so the first one isn't
    // missed. Its key has no sender; that stands only in the match rule below.
    bus.signals.on(bus.mangle(path, interfaceName, member), (values: unknown[]) =>
      listener(...values),
    );
    await bus.addMatch(
      `type='signal',sender='${sender}',path='${path}',interface='${interfaceName}',member='${member}'`,
    );
  }

  /** Reports when a service appears on the bus or leaves it. */
  watchName(kind: BusKind, name: string, listener: (hasOwner: boolean) => void): Promise<void> {
    const daemon = 'org.freedesktop.DBus';
    return this.listen(
      kind,
      {
        sender: daemon,
        path: '/org/freedesktop/DBus',
        interfaceName: daemon,
        member: 'NameOwnerChanged',
      },
      (changed, _formerOwner, owner) => {
        // The signal tells of every name on the bus, hence the comparison. An empty new owner
        // means that the service has left.
        if (changed === name) listener(owner !== '');
      },
    );
  }

  async close(): Promise<void> {
    // A connection that failed to open must not keep the others from being closed.
    await Promise.allSettled(
      [...this.#connections.values()].map(async (bus) => (await bus).close()),
    );
  }

  connect(kind: BusKind): Promise<MessageBus> {
    const known = this.#connections.get(kind);
    if (known) return known;
    const connection = this.#open(kind);
    this.#connections.set(kind, connection);
    // The next call retries.
    connection.catch(() => this.#connections.delete(kind));
    return connection;
  }

  async #open(kind: BusKind): Promise<MessageBus> {
    const { DBUS_SESSION_BUS_ADDRESS, DBUS_SYSTEM_BUS_ADDRESS, XDG_RUNTIME_DIR } =
      this.#environment;
    // With `||`, an empty variable counts as unset. For the session bus, an `XDG_RUNTIME_DIR` of
    // `/run/user/1000` gives `unix:path=/run/user/1000/bus`.
    const busAddress =
      kind === 'system'
        ? DBUS_SYSTEM_BUS_ADDRESS || 'unix:path=/run/dbus/system_bus_socket'
        : DBUS_SESSION_BUS_ADDRESS || (XDG_RUNTIME_DIR && `unix:path=${XDG_RUNTIME_DIR}/bus`);
    if (!busAddress) throw new Error('No session bus runs');
    // Loaded only here, so a process without a bus address never loads the library.
    const { createClient } = await import('dbus-native');
    const bus = createClient({ busAddress });
    return new Promise((resolve, reject) => {
      bus.connection.on('connect', () => resolve(bus));
      bus.connection.on('error', reject);
      bus.connection.on('close', () => this.#connections.delete(kind));
    });
  }
}
