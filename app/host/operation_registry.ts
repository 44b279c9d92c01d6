import type { CallOf, NotificationTable, OperationTable, PayloadOf } from "../shared/page_api.ts";

export interface HostCallContext {
  /** Set only for a call that came from the phone. */
  mobile?: true;
  /** Who asks: operations keep what belongs to one caller under this id. */
  sender: { id: number | string };
}

/** Under which a phone calls. */
export const phoneId = (clientId: string): string => `mobile:${clientId}`;

type Handler<O> = (context: HostCallContext, ...args: Parameters<CallOf<O>>) => Answer<ReturnType<CallOf<O>>>;
type Answer<Reply> = Reply | Promise<Reply>;

/** One handler a row; an operation that is narrowed for the phone can't be given without its phone handler. */
type HandlersOf<Table extends OperationTable> = {
  readonly [Name in keyof Table]: Table[Name]["phone"] extends "narrowed"
    ? { page: Handler<Table[Name]>; phone: Handler<Table[Name]> }
    : Handler<Table[Name]>;
};

const TABLE = Symbol("table");

/** The handlers of a table, which goes along with them: the registry needs its rules for the phone. */
export const handlersOf = <Table extends OperationTable>(table: Table, handlers: HandlersOf<Table>) => ({
  ...handlers,
  [TABLE]: table,
});

export interface AnyHandlers {
  readonly [TABLE]: OperationTable;
  readonly [name: string]: unknown;
}

type AnyHandler = (context: HostCallContext, ...args: unknown[]) => unknown;

interface Registered {
  page: AnyHandler;
  /** Missing where the phone is refused. */
  phone?: AnyHandler;
}

export interface OperationRegistry {
  /** Takes what `handlersOf` gives, of any number of tables. */
  registerDesktopHandlers(...tables: AnyHandlers[]): void;
  /** The names of the page's methods. */
  methods(): string[];
  /** The names that a phone may call. */
  phoneMethods(): string[];
  callFromPage(pageId: number, name: string, args: unknown[]): unknown;
  callFromPhone(clientId: string, name: string, args: unknown[]): unknown;
}

/** Every host operation is registered here once, and so answers the page and, where its rule says so, the phone. */
export function createOperationRegistry(): OperationRegistry {
  const operations = new Map<string, Registered>();

  return {
    registerDesktopHandlers(...tables) {
      for (const handlers of tables) {
        for (const [name, rule] of Object.entries(handlers[TABLE])) {
          if (operations.has(name)) throw new Error(`The operation ${name} is registered twice`);
          const given = handlers[name] as AnyHandler | Required<Registered>;
          const { page, phone } = typeof given === "function" ? { page: given, phone: given } : given;
          operations.set(name, rule.phone === "refused" ? { page } : { page, phone });
        }
      }
    },
    methods: () => [...operations.keys()],
    phoneMethods: () => [...operations].filter(([, { phone }]) => phone).map(([name]) => name),
    callFromPage(pageId, name, args) {
      const operation = operations.get(name);
      if (!operation) throw new Error(`Unknown desktop tool: ${name}`);
      return operation.page({ sender: { id: pageId } }, ...args);
    },
    callFromPhone(clientId, name, args) {
      const handler = operations.get(name)?.phone;
      if (!handler) throw new Error("Unknown desktop tool");
      return handler({ mobile: true, sender: { id: phoneId(clientId) } }, ...args);
    },
  };
}

type Listener = (name: string, payload: unknown) => void;

/** Sends what the host says by itself to everyone who listens: the windows, and the phone. */
export function createNotifier() {
  const listeners = new Set<Listener>();
  const names: string[] = [];
  return {
    names: names as readonly string[],
    /** Gives a feature its voice, for the notifications of its table. */
    speaker<Table extends NotificationTable>(table: Table) {
      names.push(...Object.keys(table));
      return <Name extends keyof Table & string>(name: Name, payload: PayloadOf<Table[Name]>): void => {
        for (const listener of listeners) listener(name, payload);
      };
    },
    listen(listener: Listener): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
