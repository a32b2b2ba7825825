/** The stamp prompt, the pager prompt and the receipt options, over the selling screen. None of them is built yet. */
export const AfterSaleDialogs = () => null;
