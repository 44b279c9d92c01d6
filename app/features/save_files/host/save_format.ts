export interface SaveFormat {
  recognizes(save: Uint8Array): boolean;
  encrypt(text: string, account: string): Uint8Array;
  /** Fails with what the player can do about it. */
  decrypt(save: Uint8Array, account: string): Uint8Array;
}
