export default function buildPages(): void {}
