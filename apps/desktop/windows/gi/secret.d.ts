/** The part of libsecret that the window process uses, as gjs offers it. */
declare module 'gi://Secret' {
  import type Gio from 'gi://Gio';

  namespace Secret {
    // Each asynchronous call here hands its `result` to this callback, which must pass it to the
    // matching `_finish` function. That is where the value appears, or where a failure or
    // cancellation is thrown.
    type Ready = (source: unknown, result: Gio.AsyncResult) => void;
    type Attributes = Record<string, string>;

    enum SchemaFlags {
      NONE,
    }
    enum SchemaAttributeType {
      STRING,
    }
    // The attributes serve to find an item and are not kept secret, so nothing confidential
    // belongs in them.
    class Schema {
      static new(name: string, flags: SchemaFlags, attributes: Record<string, SchemaAttributeType>): Schema;
    }
    enum ServiceFlags {
      OPEN_SESSION,
    }
    class Service {
      static get(flags: ServiceFlags, cancellable: Gio.Cancellable, ready: Ready): void;
      static get_finish(result: Gio.AsyncResult): Service;
      /**
       * May show the user a password prompt, so it can take as long as the user does, or end with
       * nothing unlocked.
       */
      unlock(collections: Collection[], cancellable: Gio.Cancellable, ready: Ready): void;
      /** How many, and which. */
      unlock_finish(result: Gio.AsyncResult): [number, unknown];
    }
    enum CollectionFlags {
      NONE,
    }
    class Collection {
      static for_alias(
        service: Service,
        alias: string,
        flags: CollectionFlags,
        cancellable: Gio.Cancellable,
        ready: Ready,
      ): void;
      /**
       * Null when no collection has the alias, which is not an error.
       */
      static for_alias_finish(result: Gio.AsyncResult): Collection | null;
      get_locked(): boolean;
    }
    const COLLECTION_DEFAULT: string;
    /** Asks for the password of a locked keyring. */
    function password_lookup(
      schema: Schema,
      attributes: Attributes,
      cancellable: Gio.Cancellable,
      ready: Ready,
    ): void;
    // Null means that no item matched; a failure is thrown instead.
    function password_lookup_finish(result: Gio.AsyncResult): string | null;
    // Replaces the password of an item in the collection that has the same attributes.
    function password_store(
      schema: Schema,
      attributes: Attributes,
      collection: string,
      label: string,
      password: string,
      cancellable: Gio.Cancellable,
      ready: Ready,
    ): void;
    function password_store_finish(result: Gio.AsyncResult): boolean;
  }
  export default Secret;
}
