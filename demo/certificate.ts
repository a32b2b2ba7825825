/*
 * Builds an X.509 certificate by hand from nested ASN.1 values, since `node:crypto` makes keys and
 * signatures but issues no certificates. The content is signed with the key that belongs to it,
 * and both leave as PEM text.
 */
import { generateKeyPairSync, sign } from 'node:crypto';

/** One value of ASN.1: its kind, its length, its bytes. */
function asn1(kind: number, ...parts: Uint8Array[]): Buffer {
  const body = Buffer.concat(parts);
  // Below 128 the length is its own byte; from there on 0x82 announces two: 300 becomes 82 01 2c.
  // A body must stay below 65536 bytes.
  const length = body.length < 128 ? [body.length] : [0x82, body.length >> 8, body.length & 255];
  return Buffer.concat([Buffer.from([kind, ...length]), body]);
}

const SEQUENCE = 0x30;
/**
 * The year has two digits: 00 to 49 count as 20xx, 50 to 99 as 19xx.
 */
const time = (text: string) => asn1(0x17, Buffer.from(text));

/** A key and a certificate that only its owner vouches for, as devices in a shop have them. */
export function selfSignedCertificate(name: string): { key: string; cert: string } {
  const { privateKey, publicKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' });
  const ecdsaWithSha256 = asn1(SEQUENCE, Buffer.from('06082a8648ce3d040302', 'hex'));
  const commonName = asn1(SEQUENCE, Buffer.from('0603550403', 'hex'), asn1(0x0c, Buffer.from(name)));
  const owner = asn1(SEQUENCE, asn1(0x31, commonName));
  // X.509 fixes this order. `owner` stands in it twice, as issuer and as subject, which makes the
  // certificate self-signed.
  const content = asn1(
    SEQUENCE,
    asn1(0x02, Buffer.from([1])),
    ecdsaWithSha256,
    owner,
    asn1(SEQUENCE, time('200101000000Z'), time('491231235959Z')),
    owner,
    publicKey.export({ type: 'spki', format: 'der' }),
  );
  // A bit string begins with the number of unused bits in its last byte, here none.
  const signature = asn1(0x03, Buffer.from([0]), sign('sha256', content, privateKey));
  const cert = asn1(SEQUENCE, content, ecdsaWithSha256, signature).toString('base64');
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    cert: `-----BEGIN CERTIFICATE-----\n${cert.replace(/.{64}/g, '$&\n')}\n-----END CERTIFICATE-----\n`,
  };
}
