/** Will print the kitchen bon of a sale. So far nothing is printed there, nor counted as printed. */
export function triggerKitchenPrint(_orderId: string): void {}
