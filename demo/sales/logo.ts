/** The shop's sun over its oven, as drawn for a printer: black on nothing. */
const drawing = `<svg xmlns='http://www.w3.org/2000/svg' width='384' height='150' viewBox='0 0 384 150'><g fill='none' stroke='#000' stroke-width='7' stroke-linecap='round' stroke-linejoin='round'><path d='M132 118a60 60 0 0 1 120 0'/><path d='M192 36V14M141 54l-15-16M243 54l15-16M112 96l-22-7M272 96l22-7'/><path d='M52 118h280'/><path d='M154 118c2-22 18-36 38-36s36 14 38 36M178 86l-8 32M206 86l8 32M192 83v35'/></g><path d='M72 134h240' stroke='#000' stroke-width='4' stroke-dasharray='2 12' stroke-linecap='round'/></svg>`;

export const logo = `data:image/svg+xml;base64,${Buffer.from(drawing).toString('base64')}`;
