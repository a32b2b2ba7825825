import { type ReactNode, useCallback, useState } from 'react';

/**
 * A browser has six connections to the host, and the register's own files come over them too. Of a service that hangs,
 * pictures would hold all six, and some browsers fetch on when nobody looks at a picture any more.
 */
const MOST_AT_ONCE = 4;

const waiting = new Map<HTMLImageElement, string>();
let coming = 0;

function fetchNext(): void {
  for (const [image, address] of waiting) {
    if (coming === MOST_AT_ONCE) return;
    waiting.delete(image);
    coming += 1;
    image.src = address;
  }
}

function fetchInTurn(image: HTMLImageElement, address: string): () => void {
  const end = () => {
    coming -= 1;
    fetchNext();
  };
  for (const outcome of ['load', 'error']) image.addEventListener(outcome, end, { once: true });
  waiting.set(image, address);
  fetchNext();
  return () => void waiting.delete(image);
}

interface Props {
  src: string | null | undefined;
  alt?: string;
  className?: string | undefined;
  /** Shows where there is no picture, or none to be had. */
  instead?: ReactNode;
}

/** A picture that is no part of the register itself: of a product, a person, a shop. */
export const Picture = ({ src, instead, ...look }: Props): ReactNode =>
  src ? <Given key={src} src={src} instead={instead} {...look} /> : instead;

function Given({ src, alt = '', className, instead }: Props & { src: string }): ReactNode {
  const [failed, setFailed] = useState(false);
  const comesByHost = src.startsWith('/');
  const fetch = useCallback((image: HTMLImageElement) => fetchInTurn(image, src), [src]);
  if (failed) return instead;
  return (
    <img
      ref={comesByHost ? fetch : undefined}
      src={comesByHost ? undefined : src}
      alt={alt}
      className={className}
      decoding="async"
      draggable={false}
      onError={() => setFailed(true)}
    />
  );
}
