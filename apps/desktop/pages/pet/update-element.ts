/**
 * Changes a live element by what differs between the markup that it came from and the new one. What the page itself
 * has changed or added since stays, and so do running animations, focus and typed text.
 */
export function updateElement(live: Element, was: Element, next: Element, remove = drop): void {
  if (was.isEqualNode(next)) return;
  for (const { name } of was.attributes) if (!next.hasAttribute(name)) live.removeAttribute(name);
  for (const { name, value } of next.attributes)
    if (was.getAttribute(name) !== value) live.setAttribute(name, value);

  const [liveNodes, wasNodes] = [byPlace(live), byPlace(was)];
  let before: ChildNode | null = null;
  for (const [place, node] of byPlace(next)) {
    const [own, old] = [liveNodes.get(place), wasNodes.get(place)];
    wasNodes.delete(place);
    if (own && old && own.nodeType === node.nodeType) {
      if (own instanceof Element) updateElement(own, old as Element, node as Element, remove);
      else if (own.nodeValue !== node.nodeValue) own.nodeValue = node.nodeValue;
      before = own;
    } else {
      const added = node.cloneNode(true) as ChildNode;
      if (before) before.after(added);
      else live.prepend(added);
      before = added;
    }
  }
  for (const place of wasNodes.keys()) {
    const surplus = liveNodes.get(place);
    if (surplus) remove(surplus);
  }
}

const drop = (node: ChildNode) => node.remove();

/** Children by their role: the first class, the tag or the kind of node, numbered where it repeats. */
function byPlace(parent: Element): Map<string, ChildNode> {
  const places = new Map<string, ChildNode>();
  for (const node of parent.childNodes) {
    const role = roleOf(node);
    let place = role;
    for (let repeat = 2; places.has(place); repeat++) place = `${role} ${repeat}`;
    places.set(place, node);
  }
  return places;
}

function roleOf(node: ChildNode): string {
  if (!(node instanceof Element)) return node.nodeName;
  const [kind = ''] = node.classList;
  // The pinned bubble and the pet's own stand side by side.
  const pinned = node.classList.contains('is-pinned') ? ' pinned' : '';
  // What was typed answers one question, not the next one.
  const question = kind === 'bubble-input' ? ` ${node.getAttribute('data-bubble-token')}` : '';
  return `${node.localName}.${kind}${pinned}${question}`;
}
