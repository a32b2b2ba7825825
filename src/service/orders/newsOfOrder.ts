import type { OrderRecord } from './orderRecord.ts';

/**
 * An order with what an event tells of it. Events name dishes as they were booked: those that are known already keep the
 * name that the service gives in the language of the screen.
 */
export function withNews(held: OrderRecord, news: OrderRecord): OrderRecord {
  const names = new Map(held.items?.map(({ id, productId, productName }) => [`${id} ${productId}`, productName]));
  const told = news.items?.map((line) =>
    line.id && line.productId
      ? { ...line, productName: names.get(`${line.id} ${line.productId}`) ?? line.productName }
      : line,
  );
  // An event that leaves them out may say null.
  const items = told ?? held.items;
  return { ...held, ...news, ...(items && { items }) };
}
