import { type ReactNode, useCallback, useState } from 'react';

/** A browser has six connections to the host. A service that hangs would have pictures hold them all. */
const MOST_AT_ONCE = 3;

const waiting = new Map<HTMLImageElement, string>();
const coming = new Set<HTMLImageElement>();

function fetchNext(): void {
  for (const [image, address] of waiting) {
    if (coming.size >= MOST_AT_ONCE) return;
    waiting.delete(image);
    image.src = address;
    if (!image.complete) coming.add(image);
  }
}

function cameOrFailed(image: HTMLImageElement): void {
  coming.delete(image);
  fetchNext();
}

interface Props {
  src: string | null | undefined;
  alt?: string;
  className?: string | undefined;
  /** Shows where there is no picture, or none to be had. */
  instead?: ReactNode;
}

/** A picture that is not part of the register itself: of a product, a person, a shop. Each one is fetched in its turn. */
export const Picture = ({ src, instead, ...look }: Props): ReactNode =>
  src ? <Fetched key={src} src={src} instead={instead} {...look} /> : instead;

function Fetched({ src, alt = '', className, instead }: Props & { src: string }): ReactNode {
  const [failed, setFailed] = useState(false);
  const fetchInTurn = useCallback(
    (image: HTMLImageElement) => {
      waiting.set(image, src);
      fetchNext();
      return () => {
        waiting.delete(image);
        image.removeAttribute('src'); // else it would still be fetched
        cameOrFailed(image);
      };
    },
    [src],
  );
  if (failed) return instead;
  return (
    <img
      ref={fetchInTurn}
      alt={alt}
      className={className}
      decoding="async"
      draggable={false}
      onLoad={({ currentTarget }) => cameOrFailed(currentTarget)}
      onError={() => setFailed(true)}
    />
  );
}
