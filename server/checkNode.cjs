// Ends with a clear message if Node is too old for the app. Written so that every old Node understands it.
var required = process.env.npm_package_engines_node.match(/\d+/g)
var current = process.versions.node.split('.')
if ((current[0] - required[0] || current[1] - required[1]) < 0) {
  console.error('Velmor needs Node ' + required.join('.') + ' or newer. This is Node ' + process.versions.node + '.')
  process.exit(1)
}
