const low32 = (one: number, other: number): number => Math.imul(one, other);

/** Tells credentials apart without keeping them: a published string hash of 53 bits, in letters and digits. */
export function credentialsFingerprint(affiliateKey: string, accessToken: string): string {
  const text = `${affiliateKey}|${accessToken}`;
  let a = 1103547991;
  let b = 3735928559;
  for (let at = 0; at < text.length; at++) {
    const unit = text.charCodeAt(at);
    b = low32(b ^ unit, 2654435761);
    a = low32(a ^ unit, 1597334677);
  }
  const b2 = low32(b ^ (b >>> 16), 2246822507) ^ low32(a ^ (a >>> 13), 3266489909);
  const a2 = low32(a ^ (a >>> 16), 2246822507) ^ low32(b2 ^ (b2 >>> 13), 3266489909);
  return (4294967296 * (2097151 & a2) + (b2 >>> 0)).toString(36);
}
