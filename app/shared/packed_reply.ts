/** A large reply that a thread has written and packed already: while the host does that, it answers nothing else. */
export class PackedReply<Reply> {
  /** Never set: carries the type of what is in it. */
  declare readonly reply?: Reply;

  /** JSON, compressed with gzip, in Base64. */
  constructor(readonly packed: string) {}
}

/** What the page gets. */
export type Unpacked<Reply> = Reply extends PackedReply<infer Content> ? Content : Reply;
