import type { Cell } from './cells';

const SHARDS = 256;
const FIRST_SLOTS = 16;

/** A number that spreads its input over all of its 32 bits. */
function scatter(value: number): number {
  let bits = Math.imul(value ^ (value >>> 16), 0x85ebca6b);
  bits = Math.imul(bits ^ (bits >>> 13), 0xc2b2ae35);
  return (bits ^ (bits >>> 16)) >>> 0;
}

/**
 * Counts distinct texts, however many. It remembers a fingerprint of 64 bits for each: a `Set` of texts would take
 * gigabytes, and ends at 16.7 million. Its tables are many and small, so that no wait is felt when one grows.
 */
export class DistinctTexts {
  size = 0;
  private readonly shards = Array.from({ length: SHARDS }, () => ({
    // Two numbers for each slot; both 0 where it is free.
    slots: new Uint32Array(0),
    count: 0,
  }));

  add(text: Cell): void {
    let high = text === undefined ? 1 : 2;
    let low = high;
    for (let i = 0; i < (text?.length ?? 0); i++) {
      const code = text?.charCodeAt(i) ?? 0;
      high = Math.imul(high ^ code, 0x9e3779b1);
      low = Math.imul(low ^ code ^ (high >>> 15), 0x85ebca77);
    }
    this.addPrint(scatter(high), scatter(low) || 1);
  }

  private addPrint(high: number, low: number): void {
    const shard = this.shards[high % SHARDS];
    if (shard.count * 3 >= shard.slots.length) {
      const old = shard.slots;
      shard.slots = new Uint32Array(Math.max(old.length, FIRST_SLOTS) * 2);
      for (let at = 0; at < old.length; at += 2) if (old[at + 1]) put(shard.slots, old[at], old[at + 1]);
    }
    if (!put(shard.slots, high, low)) return;
    shard.count++;
    this.size++;
  }
}

/** Adds a fingerprint to a table; false when it stands there already. */
function put(slots: Uint32Array, high: number, low: number): boolean {
  const last = slots.length - 1;
  for (let at = (low * 2) & last; ; at = (at + 2) & last) {
    if (slots[at + 1] === 0) {
      slots[at] = high;
      slots[at + 1] = low;
      return true;
    }
    if (slots[at] === high && slots[at + 1] === low) return false;
  }
}
